/*
 * Turns accounts into report lines and then narrows, sorts and groups them for the customer list.
 * The first step joins each account with its type name and address and depends on no choice, so
 * its rows can be kept while the choices change. The second filters in the order types, areas,
 * Find, and the results between those steps are needed too: the offered areas and the filled
 * columns are taken from them.
 */
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { areaLabel } from '@zarvo/values/area-label';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { distinctNames, type ReportLine, type ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { ownAddress } from '~/masters/account-addresses';
import { type CustomerListSearch, customerListColumns } from './route';

export interface CustomerList extends ReportModelResult {
  /** The areas of the chosen types, whatever else is chosen. */
  areas: string[];
}

/**
 * A grouping of undefined leaves one plain list by name. An empty area gets its heading only
 * through the label; its value stays ''.
 */
const GROUPINGS: Record<CustomerListSearch['order'], VariantGrouping | undefined> = {
  name: undefined,
  type: { of: line => line.text.type ?? '', label: type => type, compare: byLabel },
  area: { of: line => line.text.area ?? '', label: area => area || 'No area', compare: byLabel },
};

export function toCustomerListRows(
  accounts: readonly Account[],
  types: readonly Pick<AccountType, 'id' | 'name'>[],
): ReportLine[] {
  // An account whose type is not in this map gets '' as its type, and then shows only when no
  // types are chosen.
  const typeNames = new Map(types.map(({ id, name }) => [id, name]));
  return accounts.map(account => {
    // An account without an address falls back to its own city and phone; the other address
    // details become ''. Place and mobile use || after trimming, so one of mere spaces falls back
    // as well.
    const address = ownAddress(account);
    const licence = (key: string) => address?.licenses[key]?.trim() ?? '';
    const text = {
      type: typeNames.get(account.account_type) ?? '',
      area: areaLabel(account),
      place: (address?.place.trim() || account.city.trim()).toUpperCase(),
      mobile: address?.phone.trim() || account.phone.trim(),
      other_phone: address?.alternate_phone.trim() ?? '',
      contact: address?.contact_person.trim() ?? '',
      pl: licence('pesticide_license_number'),
      agl: licence('fertilizer_retail_license_number'),
      aglw: licence('fertilizer_wholesale_license_number'),
      sl: licence('seed_license_number'),
      ifms: licence('ifms_id'),
      gstin: address?.gstin.trim() ?? '',
      aadhaar: address?.aadhaar.trim() ?? '',
    };
    const name = account.legal_name.trim() || account.display_name.trim();
    return { kind: 'line', id: account.id, item: '', name, text, figures: {} };
  });
}

const matcher = rowMatcher(({ name, text }: ReportLine) => {
  const { place = '', area = '', mobile = '', gstin = '' } = text;
  return [name, place, area, mobile, gstin];
});

export function buildCustomerListLines(
  rows: readonly ReportLine[],
  { order, types, areas, q }: Pick<CustomerListSearch, 'order' | 'types' | 'areas' | 'q'>,
  table: ColumnTable<ReportLine>,
): CustomerList {
  // The choice is compared with type names, not ids, because text.type holds the name. An empty
  // choice lets every row through.
  const ofTypes = rows.filter(({ text }) => !types.length || types.includes(text.type ?? ''));
  const listed = ofTypes.filter(({ text }) => !areas.length || areas.includes(text.area ?? ''));
  const lines = listed.filter(matcher(q));
  const view = buildVariantView(lines, {
    sort: '',
    sortKeys: [],
    table,
    group: GROUPINGS[order],
    // Accounts of the same name are put in order by place.
    fallback: (a, b) => compareText(a.name, b.name) || compareText(a.text.place ?? '', b.text.place ?? ''),
  });
  // Areas come from the rows before the area filter: with WEST chosen, EAST is still on offer.
  // Filled must follow the spread view to take effect, and it looks at the rows both before and
  // after Find.
  return {
    ...view,
    areas: distinctNames(ofTypes.map(({ text }) => text.area ?? '')),
    filled: Object.fromEntries(
      customerListColumns.map(key => [key, filledBy(listed, lines, ({ text }) => Boolean(text[key]))]),
    ),
  };
}

function byLabel(a: { label: string }, b: { label: string }): number {
  return compareText(a.label, b.label);
}
