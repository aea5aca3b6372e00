import type { UseQueryResult } from '@tanstack/react-query';
import { isChargeLine } from '@zarvo/bill-model/bill-line';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useCallback } from 'react';
import type { EntryDraftContext } from '~/entry/draft-context';
import type { DraftKeeping } from '~/entry/draft-keeping';
import { focusBillCell } from '~/entry/grid-cells';
import { staysOnEntry } from '~/entry/use-draft-keeping';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useSteady } from '~/kit/keyboard/unchanged';
import { type EntryTarget, entryPathWithDraft } from '~/runtime/navigation/entry-return';
import type { PartyOption } from '../bill-party';
import { useMissingRecord } from '../missing-record';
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

/** Leaves for the screen that makes an account or item that the bill lacks. Meanwhile the bill waits in Drafts. */
export function useNewRecord(given: NewRecordGiven) {
  const { sheet, keeping, context, docType, allowedCategories, parties, accounts, items } = given;

  const leaveFor = useMissingRecord({
    accounts,
    items,
    parties,
    takeParty: option => {
      sheet.selectParty(option);
      requestAnimationFrame(() => focusTarget({ field: 'party' }));
    },
    takeItem: (item, target) => {
      const { lines } = sheet.bill();
      const wanted = lines.find(
        line => target.field === 'line' && line.id === target.line && !isChargeLine(line),
      );
      const id = (wanted ?? lines.at(-1))?.id ?? '';
      sheet.pickItem(id, item);
      requestAnimationFrame(() => focusTarget({ field: 'line', line: id }));
    },
    noPacking: 'The new group has no packing to bill; add one in its group (3 C).',
    focusTarget,
  });

  const leave = async (target: EntryTarget, typed: string) => {
    if (await staysOnEntry(keeping)) return;
    const draft = await keeping.keep();
    const { party } = sheet.bill().invoice;
    const isTyped = target.field === 'party' && !party.account_id;
    const back = {
      href: entryPathWithDraft(context.opener, draft),
      name: typed || (isTyped ? party.name : ''),
    };
    if (target.field === 'line') {
      const [category, second] = allowedCategories;
      await leaveFor(target, { ...back, ...(category && !second && { category }) });
      return;
    }
    const { place, phone, gstin, state_code, pan, aadhaar } = party;
    const partyType = docType === 'SIN' || docType === 'SR' ? 'Customer' : 'Supplier';
    const known = isTyped ? { party: { place, phone, gstin, state_code, pan, aadhaar } } : {};
    await leaveFor(target, { ...back, partyType, ...known });
  };
  const leaveNow = useSteady(leave);
  return useCallback(
    (target: EntryTarget, name: string) => {
      keysAhead.holdWhileKept();
      // The text that the field was left with is on the bill a frame later.
      requestAnimationFrame(() => void leaveNow(target, name));
    },
    [leaveNow],
  );
}

function focusTarget(target: EntryTarget): void {
  if (target.field === 'line') return void focusBillCell(target.line, 'item');
  const party = document.getElementById('bill-party');
  if (party) focusAndSelect(party);
}
