import { pathTo } from '@/domain/paths';
import { SectionRows } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { useSetAsideStores } from './use-set-aside-stores';

const pathname = pathTo('set-aside-data');

/** What was put aside of the user's data. Hardly anybody has any, and then there is nothing here. */
export function SetAsideDataRows() {
  const copies = useSetAsideStores() ?? [];
  if (copies.length === 0) return null;
  return (
    <SectionRows>
      {copies.map(({ label, name }) => {
        // On one line, the time that tells copies apart would be cut.
        const [what = '', when = ''] = label.split(' · ');
        return (
          <SectionRow
            key={name}
            label={what}
            detail={`${when}. Kept on this device, ready to restore or merge`}
            href={{ pathname, params: { name } }}
          />
        );
      })}
      <SectionRow
        label="Merge encrypted data file"
        detail="A file saved with Export encrypted data on this device"
        href={{ pathname, params: { source: 'import' } }}
      />
    </SectionRows>
  );
}
