import type { UseQueryResult } from '@tanstack/react-query';
import { type HistoryState, useRouter } from '@tanstack/react-router';
import { isChargeLine } from '@zarvo/bill-model/bill-line';
import { isChargeItem } from '@zarvo/bill-model/item-line';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import type { EntryDraftContext } from '~/entry/draft-context';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { focusBillCell } from '~/entry/grid-cells';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useSteady } from '~/kit/keyboard/unchanged';
import { toast } from '~/kit/toast/toast';
import {
  type EntryAdded,
  type EntryReturn,
  type EntryTarget,
  entryPathWithDraft,
  useEntryAdded,
  useEntryLeft,
} from '~/runtime/navigation/entry-return';
import type { PartyOption } from '../bill-party';
import type { BillSheet } from './bill-sheet';

interface NewRecordGiven {
  sheet: BillSheet;
  keeping: DraftKeeping;
  context: EntryDraftContext;
  docType: BillType;
  allowedCategories: readonly string[];
  parties: readonly PartyOption[];
  accounts: UseQueryResult<Account[]>;
  items: UseQueryResult<StockItem[]>;
}

/** Leaves for the screen that makes a missing account or item, and takes what comes back from there. */
export function useNewRecord(given: NewRecordGiven) {
  const { sheet, keeping, context, docType, allowedCategories, parties, accounts, items } = given;
  const router = useRouter();

  const writeState = (state: HistoryState) =>
    router.navigate({ to: '.', search: true, state, replace: true, resetScroll: false });

  const leave = async (target: EntryTarget, typed: string) => {
    const draft = await keeping.keep();
    if (draft === false) return;
    await writeState({ entryLeft: target });
    const { party } = sheet.bill().invoice;
    const isTyped = target.field === 'party' && !party.account_id;
    const index = router.history.location.state.__TSR_index;
    const entryReturn: EntryReturn = {
      href: entryPathWithDraft(context.opener, draft),
      ...(typeof index === 'number' && { index }),
      target,
      name: typed || (isTyped ? party.name : ''),
    };
    if (target.field === 'line') {
      const [category, second] = allowedCategories;
      const only = category && !second ? { category } : {};
      await router.navigate({
        href: '/stock/groups/new',
        state: { entryReturn: { ...entryReturn, ...only } },
      });
      return;
    }
    const { place, phone, gstin, state_code, pan, aadhaar } = party;
    const partyType = docType === 'SIN' || docType === 'SR' ? 'Customer' : 'Supplier';
    const known = isTyped ? { party: { place, phone, gstin, state_code, pan, aadhaar } } : {};
    await router.navigate({
      href: '/accounts/add',
      state: { entryReturn: { ...entryReturn, partyType, ...known } },
    });
  };
  const leaveNow = useSteady(leave);
  // What the field was left with is on the bill a frame later.
  const addNew = useCallback(
    (target: EntryTarget, name: string) => {
      requestAnimationFrame(() => void leaveNow(target, name));
    },
    [leaveNow],
  );

  const entryLeft = useEntryLeft();
  // Whoever comes back without a new record goes on where he was.
  const [left] = useState(entryLeft);
  useEffect(() => {
    if (left) requestAnimationFrame(() => focusTarget(left));
  }, [left]);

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
        : 'The new group has no packing to bill; add one in its group (3 C).',
    );
  });
  const { dataUpdatedAt, isFetching } = list;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is looked for again whenever the list is read.
  useEffect(() => {
    if (waiting) take(waiting);
  }, [waiting, dataUpdatedAt, isFetching]);

  const takeAccount = (id: string): boolean => {
    const options = parties.filter(({ account }) => account.id === id);
    const option =
      options.find(({ account, address }) => address?.id === account.default_address_id) ?? options[0];
    if (!option) return false;
    sheet.selectParty(option);
    requestAnimationFrame(() => focusTarget({ field: 'party' }));
    return true;
  };
  const takeGroup = (group: string, target: EntryTarget): boolean => {
    const item = items.data?.find(one => one.group === group && !isChargeItem(one));
    if (!item) return false;
    const { lines } = sheet.bill();
    const wanted = lines.find(
      line => target.field === 'line' && line.id === target.line && !isChargeLine(line),
    );
    const id = (wanted ?? lines.at(-1))?.id ?? '';
    sheet.pickItem(id, item);
    requestAnimationFrame(() => focusTarget({ field: 'line', line: id }));
    return true;
  };

  return addNew;
}

function focusTarget(target: EntryTarget): void {
  if (target.field === 'line') return void focusBillCell(target.line, 'item');
  const party = document.getElementById('bill-party');
  if (party) focusAndSelect(party);
}
