import { keyText } from '~/runtime/keyboard/key-text';
import type { Platform } from '~/runtime/keyboard/platform';
import { type JobId, jobIds, shortLabel } from '~/runtime/keyboard/shortcut-table';
import type { FocusContext } from '../keyboard/focus-context';
import { defaultWhen, type FocusRule, focusWhen } from '../keyboard/focus-rules';
import { mergeScreenKeys, type ScreenKeyItem, screenKeyId } from '../keyboard/screen-key-registry';

/** What a legend lists: a job, a job with a label of its own, or a record. */
export type LegendKey = JobId | readonly [job: JobId, label: string] | ScreenKeyItem;

export interface LegendItem {
  readonly id: string;
  readonly job: JobId | null;
  readonly letter: string | null;
  readonly label: string;
  readonly keys: string;
  readonly when: FocusRule;
  readonly enabled: boolean;
}

/**
 * The jobs that a legend shows first, the most important ahead. Letters and jobs without a place here come between them
 * and the last ones.
 */
const FIRST: readonly JobId[] = [
  'help',
  'save',
  'print',
  'open',
  'new',
  'delete',
  'details',
  'change',
  'view',
  'list',
  'stopEdit',
  'mark',
  'markAll',
  'addCharge',
  'export',
  'fullScreen',
];
const LAST: readonly JobId[] = ['next', 'edit', 'back', 'jump', 'focusList', 'focusFilters', 'move'];

export function legendPriority({ job }: Pick<LegendItem, 'job'>): number {
  const first = job ? FIRST.indexOf(job) : -1;
  if (first >= 0) return first;
  return FIRST.length + (job ? LAST.indexOf(job) + 1 : 0);
}

/** The legend's own keys in their order, then what else the screen has registered. */
export function legendItems(
  keys: readonly LegendKey[],
  registry: readonly ScreenKeyItem[],
  platform: Platform,
): LegendItem[] {
  const registered = new Map(mergeScreenKeys(registry).map(item => [screenKeyId(item), item]));
  const listed = new Map(keys.map(screenKeyItem).map(item => [screenKeyId(item), item]));
  const others = jobIds.flatMap(job => (listed.has(job) ? [] : (registered.get(job) ?? [])));
  const items = [
    ...[...listed].map(([id, item]) => legendItem(item, registered.get(id), platform)),
    ...others.map(item => legendItem(item, item, platform)),
  ];
  return [...items.filter(({ job }) => job !== 'back'), ...items.filter(({ job }) => job === 'back')];
}

export function screenKeyItem(key: LegendKey): ScreenKeyItem {
  if (typeof key === 'string') return { job: key };
  return 'job' in key || 'letter' in key ? key : { job: key[0], label: key[1] };
}

export function legendItemApplies(item: LegendItem, context: FocusContext): boolean {
  const open = !context.popup || item.job === 'next' || item.job === 'move';
  return item.enabled && open && item.when(context);
}

/**
 * The way back into the fields, once Escape has let go of them: a screen that Enter goes through would otherwise show
 * no key at all.
 */
export function wayBack(items: readonly LegendItem[], platform: Platform): LegendItem[] {
  const hasFields = items.some(({ job }) => job === 'next');
  if (!hasFields || items.some(({ job }) => job === 'focusFilters')) return [];
  const item: ScreenKeyItem = { job: 'focusFilters', label: 'Fields', when: ({ element }) => !element };
  return [legendItem(item, undefined, platform)];
}

/** The items that say what the keys do now. */
export function applyingItems(items: readonly LegendItem[], context: FocusContext): LegendItem[] {
  return items
    .filter(item => legendItemApplies(item, context))
    .map(item => {
      const leavesList = item.job === 'back' && context.list && item.label === shortLabel('back');
      return leavesList ? { ...item, label: 'Leave list' } : item;
    });
}

function legendItem(
  item: ScreenKeyItem,
  registered: ScreenKeyItem | undefined,
  platform: Platform,
): LegendItem {
  const id = screenKeyId(item);
  if (item.job === undefined) {
    const { letter, label = '', when = focusWhen.anywhere } = item;
    return { id, job: null, letter, label, keys: letter, when, enabled: true };
  }
  const bound = registered?.bound === true;
  return {
    id,
    job: item.job,
    letter: null,
    label: item.label ?? registered?.label ?? shortLabel(item.job),
    keys: keyText(item.job, platform),
    when: item.when ?? registered?.when ?? defaultWhen(item.job, bound),
    enabled: !bound || registered.enabled !== false,
  };
}

interface LegendCandidate {
  readonly id: string;
  readonly priority: number;
  readonly width: number;
}

/** The candidates that fit the strip, the most important first in; the reserve keeps room for "More keys". */
export function fitLegend(
  candidates: readonly LegendCandidate[],
  gap: number,
  stripWidth: number,
  reserve: number,
): ReadonlySet<string> {
  const whole = candidates.reduce((sum, { width }) => sum + width + gap, -gap);
  if (whole <= stripWidth) return new Set(candidates.map(({ id }) => id));
  const chosen = new Set<string>();
  let used = reserve;
  for (const { id, width } of [...candidates].sort((a, b) => a.priority - b.priority)) {
    used += width + (used ? gap : 0);
    if (used > stripWidth) break;
    chosen.add(id);
  }
  return chosen;
}
