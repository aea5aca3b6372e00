/*
 * Sends the user off to make a supplier or an item, and puts the new record into the bill
 * afterwards. addSupplierFromRead and addItem call leaveFor with a target, which says where the
 * record belongs, and the details to fill in. useMissingRecord hands the record to takeParty or
 * takeItem, which write it into the bill and then lead the focus to the field or line it was made
 * for.
 */
import { panOfGstin } from '@zarvo/values/gstin';
import { focusBillCell } from '~/entry/grid-cells';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useSteady } from '~/kit/keyboard/unchanged';
import type { EntryTarget } from '~/runtime/navigation/entry-return';
import { PHOTO_BILL_PATH } from '~/runtime/photo-bill/photo-bill-database';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { partyFromAccount } from '../bill-party';
import { useMissingRecord } from '../missing-record';
import { setEntryLine } from './change-bill';
import { withParty } from './read-bill';
import { entryLine } from './read-line-row';
import type { PhotoBillEntry } from './use-photo-bill-entry';

/**
 * Leads to where a supplier or an item is made that the books lack; what the bill says of them is filled in already.
 */
export function useMissingFromBill(entry: PhotoBillEntry) {
  const { bill, books, accounts, lists, parties, companyState, toSave } = entry;
  const { header, lines, fields } = bill;
  const leaveFor = useMissingRecord({
    accounts,
    items: lists.items,
    parties,
    takeParty: ({ account, address }) => {
      const party = partyFromAccount(account, address);
      // Works on the bill as the store has it now, not on the one this render closed over.
      updatePhotoBill(now => withParty(now, party, companyState));
      // Waits for the next frame, so that the new party can be drawn before its field is focused
      // and selected.
      requestAnimationFrame(() => focusTarget({ field: 'party' }));
    },
    takeItem: (item, target) => {
      // The target names the line by its id. If that line is no longer in the bill, or the target
      // isn't a line, the item is not put anywhere.
      const printed = lines.find(({ id }) => target.field === 'line' && target.line === id);
      if (!printed) return;
      // These are the same three facts that a row takes from its context, so a new item makes its
      // line just as a chosen one does. A missing invoice date goes in as an empty text.
      const facts = { tax: toSave.tax, gstRates: lists.gstRates, billDate: fields?.invoice_date ?? '' };
      setEntryLine(printed.id, entryLine(printed, item, facts));
      requestAnimationFrame(() => focusTarget(target));
    },
    noPacking: 'The new group has no packing; add one in its group (3 C).',
    focusTarget,
  });

  const addSupplierFromRead = () => {
    // The state code and the PAN are both taken out of this number: a GSTIN that begins with 27
    // gives state code 27. Details that weren't read go in as empty text.
    const gstin = header?.supplierGstin ?? '';
    const read = header?.read?.result;
    return leaveFor(
      { field: 'party' },
      {
        href: PHOTO_BILL_PATH,
        name: read?.supplier_name ?? '',
        partyType: 'Supplier',
        party: {
          place: read?.supplier_place ?? '',
          phone: read?.supplier_phone ?? '',
          gstin,
          state_code: gstin.slice(0, 2),
          pan: panOfGstin(gstin),
          aadhaar: '',
          trade_name: read?.supplier_name ?? '',
          address_1: read?.supplier_address ?? '',
          pincode: read?.supplier_pincode ?? '',
        },
      },
    );
  };
  // The memoised rows take addItem from their context, so a new function on each render would undo
  // their memo.
  const addItem = useSteady((line: string, name: string) => {
    const type = books.types.find(({ id }) => id === fields?.transaction_type);
    // The new item gets the bill's category where there is only one: the bill couldn't take it with another.
    const [category, second] = type?.item_categories ?? [];
    void leaveFor(
      { field: 'line', line },
      { href: PHOTO_BILL_PATH, name, ...(category && !second && { category }) },
    );
  });
  return { addSupplierFromRead, addItem };
}

/**
 * A line's target leads to its item cell, and any other target to the supplier field, if that is
 * on the page.
 */
function focusTarget(target: EntryTarget): void {
  if (target.field === 'line') return void focusBillCell(target.line, 'item');
  const party = document.getElementById('read-party');
  if (party) focusAndSelect(party);
}
