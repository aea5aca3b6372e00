/*
 * Narrows the listed drafts by kind and by the text sought, and adds up their amounts. The filters
 * keep the order they are given, so nothing is sorted here.
 */
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { toPaise } from '@zarvo/values/rounding';
import { draftTitle } from '~/entry/draft-texts';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { DraftsSearch } from './route';

const matcher = rowMatcher((draft: ListedEntryDraft) => [draftTitle(draft), draft.party, draft.number]);

/** The drafts that fit the choices, in the order of the books: the latest change first. */
export function shownDrafts(
  drafts: readonly ListedEntryDraft[],
  { show, q }: Pick<DraftsSearch, 'show' | 'q'>,
): ListedEntryDraft[] {
  return drafts.filter(({ family }) => show === 'all' || family === show).filter(matcher(q));
}

export function draftsTotal(drafts: readonly ListedEntryDraft[]): number {
  // Adds whole paise, as fractions drift: 0.1 + 0.2 gives 0.30000000000000004, while 10 + 20 paise
  // gives 0.3.
  return drafts.reduce((paise, { amount }) => paise + toPaise(amount), 0) / 100;
}
