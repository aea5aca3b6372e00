import type { QuickBillSetup } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { type OwnRecord, type WithOwnChanges, withOwnChanges } from '~/runtime/books/own-changes';

/** The newest set-up with the user's changes over it. What two people list or take off, each for himself, stays so. */
export function withOwnSetup(
  newest: QuickBillSetup,
  { typed, seen }: OwnRecord<QuickBillSetup>,
  overlay: WithOwnChanges = withOwnChanges,
): QuickBillSetup {
  const setup = overlay(newest, typed, seen);
  return {
    ...setup,
    items: joinLists(newest.items, setup.items, seen.items),
    shown: joinLists(newest.shown, setup.shown, seen.shown),
  };
}

/** Joins two people's lists in the user's order; what the other one has added comes last. */
function joinLists<One>(newest: readonly One[], typed: readonly One[], seen: readonly One[]): One[] {
  const kept = typed.filter(one => newest.includes(one) || !seen.includes(one));
  return [...kept, ...newest.filter(one => !seen.includes(one) && !typed.includes(one))];
}
