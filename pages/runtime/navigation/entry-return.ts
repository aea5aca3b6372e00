import { type AnyRouter, type RouterHistory, useLocation } from '@tanstack/react-router';

// An entry that lacks an account or a stock group sends the user to the screen that makes one. What leads
// back, and the new record, travel in the history's state and never in the address.

/** The place in the entry that gets the new record. */
export type EntryTarget = { field: 'party' } | { field: 'line'; line: string };

export interface EntryReturn {
  /** The entry's address with its draft. */
  href: string;
  /** The entry's place in the history; absent when it isn't known. */
  index?: number;
  target: EntryTarget;
  /** What the user had typed for the missing record. */
  name: string;
  partyType?: 'Customer' | 'Supplier';
  party?: EntryParty;
  /** The stock category of a new group. */
  category?: string;
}

/** What the entry knows of a party that has no account yet. */
interface EntryParty {
  place: string;
  phone: string;
  gstin: string;
  state_code: string;
  pan: string;
  aadhaar: string;
  /** The name that was read from the party's own bill. */
  trade_name?: string;
  address_1?: string;
  pincode?: string;
}

/** The new record's id. */
export type AddedRecord = { account: string } | { group: string };

/** `at` is when it was handed back, in milliseconds since 1970. */
export type EntryAdded = AddedRecord & { target: EntryTarget; at: number };

declare module '@tanstack/react-router' {
  interface HistoryState {
    entryReturn?: EntryReturn;
    entryAdded?: EntryAdded;
    /** Kept with the entry's own place in the history: the field that the user left it from. */
    entryLeft?: EntryTarget;
  }
}

/** The address that opens an entry again as it was left. */
export function entryPathWithDraft(
  opener: { path: string; search: string | Record<string, string> },
  draftId?: string | null,
): string {
  const search = new URLSearchParams(opener.search);
  if (draftId) search.set('draft', draftId);
  return search.size > 0 ? `${opener.path}?${search}` : opener.path;
}

export function useEntryReturn(): EntryReturn | undefined {
  return useLocation({ select: location => location.state.entryReturn });
}

export function useEntryAdded(): EntryAdded | undefined {
  return useLocation({ select: location => location.state.entryAdded });
}

export function useEntryLeft(): EntryTarget | undefined {
  return useLocation({ select: location => location.state.entryLeft });
}

export function returnToEntry(
  router: AnyRouter,
  { href, index, target }: EntryReturn,
  added?: AddedRecord | null,
): void {
  const history: RouterHistory = router.history;
  const state = added ? { entryAdded: { ...added, target, at: Date.now() } } : {};
  // Nobody is asked about what the screen still shows of the record: it is saved.
  const ignoreBlocker = Boolean(added);
  const replaceEntry = () => void router.navigate({ href, state, replace: true, ignoreBlocker });
  if (index === undefined || history.location.state.__TSR_index !== index + 1) {
    replaceEntry();
    return;
  }
  // The entry is one step back in the history: going there takes the other screen out of it.
  if (added) {
    const stop = history.subscribe(() => {
      stop();
      replaceEntry();
    });
  }
  history.back({ ignoreBlocker });
}
