/*
 * Builds the pads that have fixed entries: 1 Transactions, 2 Setup Accounts, 3 Setup Stock and 8
 * Utilities. Two are constants and two are functions, since the first depends on the books of sale
 * bills and the last on the online edition. buildMenuPads takes them from here, removes what
 * writes for a session that only reads, sorts the entries by key and lets an entry with a single
 * action open directly. The write marks and the actions therefore decide what such a session is
 * left with.
 */
import { type MenuEntry, type MenuPad, VIEW_MODIFY_TITLE } from './menu-pad';

// The pads that aren't made of reports. Their letters are what users know by heart.

const VOUCHER_ENTRY = '/transactions/accounting/new';
const VOUCHERS = '/transactions/accounting/vouchers';
const NOTE_ENTRY = '/transactions/notes/new';
const BILLS = '/transactions/invoices';
const MULTI_BOOK_ENTRY = '/transactions/invoice-outward/new-multi/';
/**
 * A book's key is one digit and MENU_KEY_ORDER ends at 9, so books from the tenth on get no action
 * in this menu.
 */
const MOST_BOOKS = 9;

type Documents = Pick<MenuEntry, 'to' | 'search'>;

/**
 * The types are one string joined by commas; menuTarget encodes it, so BR,CR reaches the address
 * as voucher_type=BR%2CCR.
 */
const vouchers = (types: string): Documents => ({ to: VOUCHERS, search: { voucher_type: types } });
/**
 * The list of bills takes its types under another name than the list of vouchers, so the two
 * helpers can't stand in for each other.
 */
const bills = (types: string): Documents => ({ to: BILLS, search: { invoice_types: types } });

/** An entry screen with the list of its documents. */
function documentEntry(entry: MenuEntry, documents: Documents, more: readonly MenuEntry[] = []): MenuEntry {
  // New Entries repeats the address and the choices of the entry itself, so both open the same
  // screen.
  const { to, search } = entry;
  // The list action carries no write, which keeps the entry in a menu for reading: entryToRead
  // gives the entry the address of its first action that doesn't write, so 1B goes from the
  // receipt screen to the vouchers of BR,CR. An action in more that changes the books needs write,
  // or it would stay there too. M is shown before N, as buildMenuPads sorts actions by key.
  return {
    ...entry,
    write: true,
    actions: [
      { key: 'N', title: 'New Entries', to, search, write: true },
      { key: 'M', title: VIEW_MODIFY_TITLE, ...documents },
      ...more,
    ],
  };
}

/** The menu that the entry of sale bills has where these go into several books, with a number for each. */
function multiBookEntry(multiKeys: readonly string[]): MenuEntry[] {
  // The place gives the key, so the second book is 2 whatever it is called. Encoding keeps a name
  // with a slash in one part of the path: A/1 becomes new-multi/A%2F1.
  const actions = multiKeys.slice(0, MOST_BOOKS).map((book, place) => ({
    key: String(place + 1),
    title: `New Entries: ${book}`,
    to: MULTI_BOOK_ENTRY + encodeURIComponent(book),
    write: true,
  }));
  // The result is a list for the caller to spread, so without books there is no G at all. With a
  // single book, buildMenuPads drops the menu and the entry opens that book.
  const [first] = actions;
  return first ? [{ key: 'G', title: 'G S T Outward - Multiple', to: first.to, write: true, actions }] : [];
}

export function transactionsPad(multiKeys: readonly string[]): MenuPad {
  // type goes into the address of the entry screen and types into that of the list: receipt for
  // the one, BR,CR for the other.
  const voucher = (key: string, title: string, type: string, types: string) =>
    documentEntry({ key, title, to: VOUCHER_ENTRY, search: { type } }, vouchers(types));
  return {
    key: '1',
    title: 'Transactions',
    sections: ['/transactions', '/stock/goods-movements', '/stock/adjustments'],
    entries: [
      voucher('B', 'Receipts', 'receipt', 'BR,CR'),
      voucher('C', 'Payments', 'payment', 'BP,CP'),
      voucher('D', 'Journal', 'journal', 'JV'),
      documentEntry(
        {
          key: 'E',
          title: 'G S T Inward  (Direct)',
          to: '/transactions/invoice-inward/new',
          heading: 'New purchase',
          also: 'Sales Return',
          group: true,
        },
        bills('PIN,SR'),
        [
          {
            key: 'P',
            title: 'From Photos (Phone)',
            to: '/transactions/invoice-inward/photos',
            write: true,
          },
        ],
      ),
      documentEntry(
        {
          key: 'F',
          title: 'G S T Outward (Direct)',
          to: '/transactions/invoice-outward/new',
          heading: 'New sale',
          also: 'Purchase Return',
        },
        bills('SIN,PR'),
      ),
      ...multiBookEntry(multiKeys),
      documentEntry(
        { key: 'H', title: 'G S T Credit Note', to: NOTE_ENTRY, search: { type: 'CNI' } },
        bills('CNI,CNR'),
      ),
      documentEntry(
        { key: 'I', title: 'G S T Debit Note', to: NOTE_ENTRY, search: { type: 'DNI' } },
        bills('DNI,DNR'),
      ),
      documentEntry(
        { key: 'L', title: 'G S T Other Purchases', to: '/transactions/other-purchases/new' },
        bills('OPN'),
      ),
      documentEntry(
        {
          key: 'N',
          title: 'Credit Note - Non GST',
          to: VOUCHER_ENTRY,
          search: { type: 'note', note: 'CNI' },
          group: true,
        },
        vouchers('CNI,CNR'),
      ),
      documentEntry(
        {
          key: 'O',
          title: 'Debit Note - Non GST',
          to: VOUCHER_ENTRY,
          search: { type: 'note', note: 'DNI' },
        },
        vouchers('DNI,DNR'),
      ),
      { key: 'P', title: 'Goods In / Out (D.C.)', to: '/stock/goods-movements', write: true, group: true },
      {
        key: 'Q',
        title: 'Quick Bill (Phone)',
        to: '/transactions/quick-bill',
        write: true,
        actions: [
          { key: 'N', title: 'New Quick Bill', to: '/transactions/quick-bill', write: true },
          {
            key: 'S',
            title: 'Set Up Items & Printer',
            to: '/transactions/quick-bill/setup',
            write: true,
          },
        ],
      },
      { key: 'V', title: 'Damages / Breaks', to: '/stock/adjustments', write: true },
      { key: 'Y', title: 'All Bills (Find a Bill)', to: BILLS, group: true },
      { key: 'Z', title: 'Drafts (Unfinished Entries)', to: '/transactions/drafts', write: true },
    ],
  };
}

/**
 * For reading only, A and D are left: C and H write and have no action to fall back on.
 */
export const setupAccountsPad: MenuPad = {
  key: '2',
  title: 'Setup Accounts',
  sections: ['/accounts'],
  entries: [
    { key: 'A', title: 'Head of Accounts', to: '/accounts' },
    { key: 'C', title: 'A/c Grouping (Group, Rep., Area)', to: '/accounts/grouping', write: true },
    { key: 'D', title: 'Places (Area / City)', to: '/accounts/places' },
    { key: 'H', title: 'A/c Transfer (Merge)', to: '/accounts/transfer', write: true, group: true },
  ],
};

/**
 * A rule goes with its entry: once B is left out for reading only, the first rule stands above I.
 */
export const setupStockPad: MenuPad = {
  key: '3',
  title: 'Setup Stock',
  sections: ['/stock'],
  entries: [
    { key: 'A', title: 'Items', to: '/stock/items' },
    { key: 'B', title: 'Packings', to: '/stock/packings', write: true, group: true },
    { key: 'C', title: 'Groups', to: '/stock/groups' },
    { key: 'D', title: 'Companies', to: '/stock/companies', write: true },
    { key: 'G', title: 'Opening Stock', to: '/stock/opening-stock', write: true, group: true },
    { key: 'I', title: 'Company Price List', to: '/stock/price-list', group: true },
    { key: 'J', title: 'Stock Transfer / Godowns', to: '/stock/godowns', write: true },
    { key: 'M', title: 'Print Prod/Tech. Names', to: '/stock/product-list' },
    { key: 'N', title: 'Add / Less Charges', to: '/stock/charges', write: true },
    { key: 'T', title: 'Technical Names', to: '/stock/technical-names', write: true },
  ],
};

export function utilitiesPad(online: boolean): MenuPad {
  return {
    key: '8',
    title: 'Utilities',
    sections: ['/settings'],
    entries: [
      { key: 'A', title: 'Company Details', to: '/settings/company', write: true },
      { key: 'B', title: 'Interest Report', to: '/reports/financial-reports/interest-report' },
      { key: 'C', title: 'Bill Books & Series', to: '/settings/bill-books', write: true },
      { key: 'G', title: 'Footer Messages', to: '/settings/footer-messages', write: true },
      { key: 'H', title: 'Modify Batch Nos. (Sales)', to: '/settings/sale-batches', write: true },
      {
        key: 'I',
        title: 'Chq. Issued Register',
        heading: 'Cheque Issued Register',
        to: '/transactions/accounting/issued-cheques',
        group: true,
      },
      { key: 'M', title: 'Setup Order (T.B)', to: '/settings/account-order', write: true, group: true },
      { key: 'N', title: 'Saved Suggestions', to: '/settings/suggestions' },
      { key: 'O', title: 'List of Customers', to: '/reports/special-reports/customer-list', group: true },
      { key: 'P', title: 'Check Trial Balance', to: '/reports/financial-reports/unbalanced-documents' },
      { key: 'R', title: 'Admin Lock', heading: 'PIN', to: '/settings/admin-lock', write: true },
      {
        key: 'S',
        title: 'Changed Bills (Audit)',
        heading: 'Deleted Bills',
        to: '/transactions/altered-invoices',
        group: true,
      },
      { key: 'T', title: 'Text Size', to: '/settings/text-size' },
      { key: 'U', title: 'Colours', heading: 'Theme', to: '/settings/theme' },
      { key: 'V', title: 'Keyboard Shortcuts', to: '/settings/keyboard' },
      { key: 'W', title: 'Print Settings', heading: 'Printer and Fonts', to: '/settings/print', write: true },
      { key: 'X', title: online ? 'Backups' : 'Devices & Backups', to: '/settings/devices' },
      { key: 'Y', title: 'Request Log (Audit)', to: '/settings/request-log' },
      { key: 'Z', title: 'Account & Wallet', heading: 'Sign Out', to: '/settings/account' },
    ],
  };
}
