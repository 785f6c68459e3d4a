/*
 * Renders the feedback section, a single row whose `href` leads to the feedback screen; it reads
 * and keeps no state.
 */
import { pathTo } from '@/domain/paths';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';

export function FeedbackSettings() {
  return (
    <Section title="Feedback">
      <SectionRow
        label="Send feedback"
        detail="Tell us what works, what doesn't, and what's missing"
        href={pathTo('feedback')}
      />
    </Section>
  );
}
