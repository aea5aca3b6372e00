import type { UseQueryResult } from '@tanstack/react-query';
import { type HistoryState, useRouter } from '@tanstack/react-router';
import { isChargeItem } from '@zarvo/bill-model/item-line';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { toast } from '~/kit/toast/toast';
import {
  type EntryAdded,
  type EntryReturn,
  type EntryTarget,
  useEntryAdded,
  useEntryLeft,
} from '~/runtime/navigation/entry-return';
import type { PartyOption } from './bill-party';

interface MissingRecordGiven {
  accounts: UseQueryResult<Account[]>;
  items: UseQueryResult<StockItem[]>;
  parties: readonly PartyOption[];
  takeParty: (option: PartyOption) => void;
  /** Takes an item of a new group: its first packing. */
  takeItem: (item: StockItem, target: EntryTarget) => void;
  /** The sentence for a new group that has no packing. */
  noPacking: string;
  focusTarget: (target: EntryTarget) => void;
}

/** Leaves a bill for the screen that makes a missing account or item, and takes what comes back from there. */
export function useMissingRecord(given: MissingRecordGiven) {
  const { accounts, items, parties, focusTarget } = given;
  const router = useRouter();

  const writeState = (state: HistoryState) =>
    router.navigate({ to: '.', search: true, state, replace: true, resetScroll: false });

  const leaveFor = async (target: EntryTarget, back: Omit<EntryReturn, 'target' | 'index'>) => {
    await writeState({ entryLeft: target });
    const index = router.history.location.state.__TSR_index;
    const entryReturn: EntryReturn = { ...back, target, ...(typeof index === 'number' && { index }) };
    const href = target.field === 'line' ? '/stock/groups/new' : '/accounts/add';
    // The bill is kept by now, or its user has agreed to lose it.
    await router.navigate({ href, state: { entryReturn }, ignoreBlocker: true });
  };

  const entryLeft = useEntryLeft();
  // The field that the user left for the other screen: without a new record he goes on there.
  const [left] = useState(entryLeft);
  const goOn = useEffectEvent(focusTarget);
  useEffect(() => {
    if (left) requestAnimationFrame(() => goOn(left));
  }, [left]);

  const takeAccount = (id: string): boolean => {
    const options = parties.filter(({ account }) => account.id === id);
    const option =
      options.find(({ account, address }) => address?.id === account.default_address_id) ?? options[0];
    if (option) given.takeParty(option);
    return option !== undefined;
  };
  const takeGroup = (group: string, target: EntryTarget): boolean => {
    const item = items.data?.find(one => one.group === group && !isChargeItem(one));
    if (item) given.takeItem(item, target);
    return item !== undefined;
  };

  const added = useEntryAdded();
  const [taken, setTaken] = useState(0);
  const waiting = added && added.at !== taken ? added : undefined;
  const list = waiting && 'account' in waiting ? accounts : items;
  const take = useEffectEvent((record: EntryAdded) => {
    const isFound =
      'account' in record ? takeAccount(record.account) : takeGroup(record.group, record.target);
    if (!isFound && !list.isError) {
      if (list.isFetching) return;
      if (list.dataUpdatedAt < record.at) return void list.refetch();
    }
    setTaken(record.at);
    void writeState({});
    if (isFound) return;
    toast.error(
      'account' in record
        ? 'The new account is not in the list yet; choose it from the list.'
        : given.noPacking,
    );
  });
  const { dataUpdatedAt, isFetching } = list;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is looked for again whenever the list is read.
  useEffect(() => {
    if (waiting) take(waiting);
  }, [waiting, dataUpdatedAt, isFetching]);
  useLayoutEffect(() => (waiting ? keysAhead.holdForScreen() : undefined), [waiting]);

  return leaveFor;
}
