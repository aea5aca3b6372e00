/*
 * Runs accounts through the two steps of the customer list, first to rows and then to the lines
 * for a search, and checks types, areas, order and filled columns. The search goes through the
 * real parser, so its defaults are tested too.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { expect, test } from 'vitest';
import { blankAddress } from '~/masters/account-addresses';
import { customerTable } from './columns';
import { buildCustomerListLines, toCustomerListRows } from './model';
import { parseCustomerListSearch } from './route';

/**
 * The default address is the second of two, so a result that shows its values proves that the
 * first, blank one was passed over. With null the account has no address at all.
 */
const account = (id: string, type: string, area: string, address: Partial<typeof blankAddress> | null) =>
  ({
    ...{ id, legal_name: id, display_name: '', account_type: type, area, city: 'Tenali', phone: '98480' },
    default_address_id: 'a2',
    addresses: address
      ? [
          { ...blankAddress, id: 'a1' },
          { ...blankAddress, id: 'a2', ...address },
        ]
      : [],
  }) as unknown as Account;

const rows = toCustomerListRows(
  [
    account('Sita', 'c', 'west', { place: 'Guntur', licenses: { seed_license_number: 'S-7' } }),
    account('Agro', 's', '', { gstin: '37ABCDE1234F1Z5' }),
    account('Ravi', 'f', 'East', null),
  ],
  [
    { id: 'c', name: 'Customer' },
    { id: 's', name: 'Supplier' },
    { id: 'f', name: 'Farmer' },
  ],
);
const list = (address: Record<string, unknown>) =>
  buildCustomerListLines(rows, parseCustomerListSearch(address), customerTable);

// Agro is a supplier and drops out, which is why gstin is not among the filled columns although
// Agro has one. Ravi has no address, so his place and mobile come from the account itself.
test('a fresh list has customers and farmers by name, with the columns that one of them fills', () => {
  const { lines, filled, areas } = list({});
  expect(lines.map(({ name, text }) => [name, text.place, text.mobile, text.sl])).toEqual([
    ['Ravi', 'TENALI', '98480', ''],
    ['Sita', 'GUNTUR', '98480', 'S-7'],
  ]);
  const inFilled = Object.entries(filled ?? {}).flatMap(([key, known]) => (known?.listed ? [key] : []));
  expect(inFilled).toEqual(['place', 'mobile', 'sl']);
  expect(areas).toEqual(['EAST', 'WEST']);
});

// An empty list of types differs from none given, which would bring the defaults. Agro has no area
// and stands under its city, TENALI.
test('without a choice of types every account is listed, here by its area', () => {
  const { rows: shown } = list({ order: 'area', types: [] });
  expect(shown.map(row => ('label' in row ? `# ${row.label}` : row.name))).toEqual([
    ...['# EAST', 'Ravi', '# TENALI', 'Agro', '# WEST', 'Sita'],
  ]);
  expect(list({ types: [], areas: ['WEST'], q: 'guntur' }).lines).toHaveLength(1);
});
