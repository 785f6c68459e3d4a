/*
 * Draws one card for each licence it is given, from a progress that was worked out elsewhere.
 * CmeLicenseCard puts a summary with a ring on top, a checklist below it, then a notice where the
 * rule is missing or unchecked, and the details of the rule behind a disclosure. Status is turned
 * into colour and icon by two shared tables, so the summary and the checklist rows look alike for
 * the same status. The wording comes from the cme-texts helpers; the code here mostly decides what
 * is shown and how lines may break.
 */
import { Linking, Pressable, View } from 'react-native';
import { CME_TOPIC_LABELS } from '@/domain/cme/cme-labels';
import type { LicenseCmeProgress } from '@/domain/cme/cme-progress';
import { DEA_CME_RULE } from '@/domain/cme/cme-rules';
import {
  cmeChecklist,
  cmeLicenseStatus,
  type CmeChecklistRow,
  type CmeStatus,
} from '@/domain/cme/cme-status';
import {
  CME_STATUS_LABELS,
  cmeChecklistShare,
  cmeChecklistValue,
  cmeCycleText,
  cmeDueText,
  cmeHoursHeadline,
  cmeHoursPercent,
  cmeLicenseStatusText,
  cmeRuleCaveat,
  cmeRuleCheck,
  type CmeRuleCaveat,
} from '@/domain/cme/cme-texts';
import { US_STATES } from '@/domain/places/us-states';
import { licenseTypeOf } from '@/domain/records/credential';
import { formatHours, keepDots, keepTogether } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { Badge } from '@/ui/components/badge';
import { Card } from '@/ui/components/card';
import { Disclosure } from '@/ui/components/disclosure';
import { Icon } from '@/ui/components/icon';
import { ProgressRing } from '@/ui/components/progress-ring';
import { SmallNotes } from '@/ui/components/small-notes';
import { showToast } from '@/ui/feedback/toast';
import type { BadgeMeta } from '@/ui/format/badges';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { pressed as whilePressed } from '@/ui/theme/surfaces';
import { GLYPH_MAX_SCALE } from '@/ui/theme/text-scale';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hitSlopFor, radius, space } from '@/ui/theme/tokens';
import { tones, type Tone } from '@/ui/theme/tones';
import { useLargeText, useLayoutScale } from '@/ui/theme/use-text-scale';

/**
 * As a Record over CmeStatus, this fails to compile when a status is added without a tone. The
 * tone colours the ring, the badge, the row icon and the bar.
 */
const CME_STATUS_TONES: Readonly<Record<CmeStatus, Tone>> = {
  done: 'success',
  on_track: 'primary',
  behind: 'warn',
  check: 'neutral',
  no_deadline: 'neutral',
};

/**
 * Two statuses may share an icon or a tone, but not both: on_track and no_deadline have the same
 * circle in different tones, while check and no_deadline are both neutral with different icons.
 */
const STATUS_ICONS: Readonly<Record<CmeStatus, IconName>> = {
  done: 'checkmark-circle',
  on_track: 'ellipse-outline',
  behind: 'alert-circle',
  check: 'help-circle-outline',
  no_deadline: 'ellipse-outline',
};

/**
 * Without onOpenLicense the card has no button in its header.
 */
type Props = {
  progress: LicenseCmeProgress;
  onOpenLicense?: () => void;
};

/** What a state licence still needs for its renewal, and how far that can be trusted. */
export function CmeLicenseCard({ progress, onOpenLicense }: Props) {
  const today = useToday();
  const { license, state, rule } = progress;
  const title = `${US_STATES[state]} · ${licenseTypeOf(license)}`;
  // Has three outcomes for the notice below: undefined without a rule gives "No rule yet", a
  // result that isn't checked gives "Unverified" with its text, and a checked one gives no notice.
  const check = rule && cmeRuleCheck(rule, today);
  return (
    <Card
      title={title}
      mode="content"
      action={onOpenLicense && { label: 'License', onPress: onOpenLicense }}
    >
      <Summary title={title} progress={progress} />
      {cmeChecklist(progress, today).map((row) => (
        <ChecklistRow key={row.key} row={row} />
      ))}
      {check?.checked ? null : check ? (
        <Notice label="Unverified" tone="warn" icon="alert-circle" text={check.text} />
      ) : (
        <Notice
          label="No rule yet"
          tone="neutral"
          icon="help-circle-outline"
          text="Hours are counted; ask the board what is required."
        />
      )}
      <View style={styles.details}>
        <Disclosure label="Rule details" hint="Cycle, citations, notes and source">
          <RuleDetails progress={progress} />
        </Disclosure>
      </View>
    </Card>
  );
}

/**
 * Side of the ring before it is scaled with the text.
 */
const RING = 64;

/** Lets no line begin with the "h" of a number. */
const keepUnits = (text: string) => text.replaceAll(/(\d) h\b/g, '$1\u00a0h');

/**
 * The hours may have no percentage, and then the ring shows the plain hours instead; the status is
 * still told by the badge.
 */
function Summary({ title, progress }: { title: string; progress: LicenseCmeProgress }) {
  const today = useToday();
  // Grows with the layout scale up to the cap that the text inside also has, so the two stay in
  // proportion. A scale of 1.25 gives 80, if the cap allows it.
  const size = RING * Math.min(useLayoutScale(), GLYPH_MAX_SCALE);
  // Beside the ring, texts would break within a date, or before a dot.
  const isStacked = useLargeText();
  const { doneHours, cycle } = progress;
  const status = cmeLicenseStatus(progress, today);
  const statusText = cmeLicenseStatusText(progress, today);
  const tone = CME_STATUS_TONES[status];
  const headline = cmeHoursHeadline(progress);
  // Only an ending such as "45 days left" is passed to keepTogether, so the text before it can
  // still wrap. The $ ties the match to the end; a text with no such ending goes on to keepDots
  // unchanged.
  const dueText = keepDots(cmeDueText(cycle, today).replace(/\d+ \w+ left$/, keepTogether));
  // Undefined must be told apart from 0: 0 draws an empty ring with "0%", while undefined draws a
  // full ring when the status is done and an empty one otherwise. A percentage of 40 becomes 0.4
  // for the ring.
  const percent = cmeHoursPercent(progress);
  return (
    <View style={isStacked ? styles.stacked : styles.summary}>
      <ProgressRing
        progress={percent === undefined ? Number(status === 'done') : percent / 100}
        size={size}
        color={tones[tone].fg}
        accessibilityLabel={`${title} CME, ${headline}, ${statusText}`}
      >
        <Text
          maxFontSizeMultiplier={GLYPH_MAX_SCALE}
          style={percent === undefined ? styles.ringHours : styles.ringText}
        >
          {percent === undefined ? formatHours(doneHours) : `${percent}%`}
        </Text>
      </ProgressRing>
      <View style={isStacked ? styles.textsBelow : styles.texts}>
        <Text style={type.h2}>{keepDots(keepUnits(headline))}</Text>
        <Text style={type.small}>{dueText}</Text>
        <Badge label={statusText} tone={tone} icon={STATUS_ICONS[status]} />
      </View>
    </View>
  );
}

/**
 * Shows one requirement with its status, its value and, while it is open, how much of it is met.
 */
function ChecklistRow({ row }: { row: CmeChecklistRow }) {
  const { fg } = tones[CME_STATUS_TONES[row.status]];
  // No bar is drawn for a finished row, nor where cmeChecklistShare has no share to give. A share
  // of 0 still draws the empty track, and 0.4 fills 40% of it.
  const share = row.status === 'done' ? undefined : cmeChecklistShare(row);
  // The icon carries the status as its label, since a screen reader can't tell it from shape and
  // colour.
  return (
    <View style={styles.row}>
      <View accessible accessibilityRole="image" accessibilityLabel={CME_STATUS_LABELS[row.status]}>
        <Icon name={STATUS_ICONS[row.status]} size={20} color={fg} />
      </View>
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text style={styles.label}>{row.label}</Text>
          <Text style={type.amount}>{cmeChecklistValue(row)}</Text>
        </View>
        {row.qualifier ? <Text style={type.small}>{row.qualifier}</Text> : null}
        {share === undefined ? null : (
          <View style={styles.track}>
            <View style={[styles.bar, { width: `${100 * share}%`, backgroundColor: fg }]} />
          </View>
        )}
      </View>
    </View>
  );
}

/** Why what the card says may be wrong. */
function Notice({ text, ...badge }: BadgeMeta & { text: string }) {
  // Everything but the text goes on to the badge, so label, tone and icon are set by the caller.
  return (
    <View style={styles.notice}>
      <Badge {...badge} />
      <Text style={styles.noticeText}>{text}</Text>
    </View>
  );
}

/**
 * Shows the cycle even without a rule. Notes of mandates come next, then the sources that the
 * requirements rest on.
 */
function RuleDetails({ progress }: { progress: LicenseCmeProgress }) {
  const today = useToday();
  const { rule, mandates } = progress;
  // Federal mandates can apply where there is no state rule, so their source is shown
  // independently of rule.
  const isFederal = mandates.some(({ source }) => source === 'federal');
  // A mandate without a note adds no line. The key joins source and topic because a state and a
  // federal mandate may share a topic.
  return (
    <>
      <Text style={type.small}>{cmeCycleText(progress)}</Text>
      {mandates.map(({ source, mandate: { topic, note } }) =>
        note ? (
          <Text key={`${source} ${topic}`} style={type.small}>
            <Text style={styles.topic}>{CME_TOPIC_LABELS[topic]}.</Text> {note}
          </Text>
        ) : null,
      )}
      {rule ? (
        <>
          <SmallNotes notes={rule.notes} />
          <Source {...cmeRuleCaveat(rule, { kind: 'state', ...rule }, today)} />
        </>
      ) : null}
      {isFederal ? (
        <Source {...cmeRuleCaveat(DEA_CME_RULE, { kind: 'federal', ...DEA_CME_RULE }, today)} />
      ) : null}
    </>
  );
}

/**
 * Without an address the label is plain text, so nothing looks pressable that leads nowhere.
 * SOURCE_HEIGHT is declared further down, which works because it is read only on drawing, after
 * the module has loaded.
 */
function Source({ sourceLabel, sourceUrl, text }: CmeRuleCaveat) {
  // openURL gives a promise that rejects when the page can't be opened; the catch turns that into
  // a toast, and void marks the promise as deliberately not awaited.
  return (
    <View style={styles.source}>
      {sourceUrl ? (
        <Pressable
          accessibilityRole="link"
          accessibilityLabel={`${sourceLabel}, opens the official source`}
          hitSlop={hitSlopFor(SOURCE_HEIGHT)}
          onPress={() =>
            void Linking.openURL(sourceUrl).catch(() => showToast('Couldn’t open the page'))
          }
          style={({ pressed }) => pressed && whilePressed.content}
        >
          <Text style={styles.link}>{sourceLabel} ↗</Text>
        </Pressable>
      ) : (
        <Text style={type.label}>{sourceLabel}</Text>
      )}
      <Text style={type.small}>{text}</Text>
    </View>
  );
}

/** One line of a small text. */
const SOURCE_HEIGHT = 16;

/**
 * texts takes the width left beside the ring or the icon; textsBelow has no flex, which in a
 * stacked column would act on the height. The track clips its bar, so the bar needs no rounding of
 * its own.
 */
const styles = themedStyles(() => ({
  summary: { flexDirection: 'row', alignItems: 'center', gap: space.lg },
  stacked: { gap: space.sm },
  ringText: { ...type.label, color: colors.ink, fontVariant: ['tabular-nums'] },
  // "127.75 h" is wider than any percentage.
  ringHours: { ...type.label, fontSize: 11, color: colors.ink },
  texts: { flex: 1, gap: space.xs },
  textsBelow: { gap: space.xs },
  row: { flexDirection: 'row', gap: space.sm },
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: space.xs },
  label: { ...type.body, flexShrink: 1 },
  track: {
    height: 4,
    overflow: 'hidden',
    borderRadius: radius.pill,
    backgroundColor: colors.border,
  },
  bar: { height: '100%' },
  notice: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.sm,
    rowGap: space.xs,
  },
  noticeText: { ...type.small, flexShrink: 1 },
  // The label is lower than what answers to a finger.
  details: { marginVertical: -space.sm },
  topic: { fontWeight: '600', color: colors.ink },
  source: { gap: 2 },
  link: { ...type.label, color: colors.primary },
}));
