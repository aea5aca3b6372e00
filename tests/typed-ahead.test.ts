import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { type ColumnsByDay, recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import type { DocumentRegisterRow } from '@zarvo/native-contract/books/documents/document-register';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { NEW_QUICK_BILL } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { Shop } from './shop';
import { SlowLine } from './slow-line';

const PATIENCE = { timeout: 120_000 };
const YEAR = 'start_date=2026-04-01&end_date=2027-03-31';
const CUSTOMERS = ['Kotaiah', 'Jayamma', 'Durga Prasad'];
const PRICES = {
  Cartap: 118,
  'Delta Plus': 354,
  'Fipro Gold': 295,
  'Hexa Star': 177,
  Imida: 649,
  Kavach: 500,
};

const SAVE = /^(POST|PUT) .*\/(outward-invoice|accounting-vouchers|stock\/\w+)$/;
const LATE_ANSWERS = {
  none: [],
  'that to the question before the first save': [/^GET .*\/version$/],
  'that to the save': [SAVE],
  'that with the items after it': [SAVE, /^GET .*\/items$/],
};

interface Booked {
  /** Each bill by its party and its amount. */
  bills: string[];
  /** What customers have paid. */
  received: Record<string, number>;
  prices: Record<string, number>;
}

interface Typing {
  what: string;
  /** A new line is Enter, and `{F9}` the key of that name. Each key takes as long as the number before its keys says. */
  keys: readonly (readonly [ms: number, keys: string])[];
  /** What the books have by it. */
  meant: Partial<Booked>;
}

/** How somebody types who doesn't look. Each begins with the menu. */
const TYPED: readonly Typing[] = [
  {
    what: 'a sale, a quick bill and a receipt',
    keys: [
      [
        100,
        '{Alt+Digit1}fnpesticides sale\n{F9}carta\n3{F3}{Alt+Digit1}qn3{F3}{Alt+Digit1}bnkotaiah\n\n777\n{F3}',
      ],
    ],
    meant: { bills: ['Cash 354', 'Cash 885'], received: { Kotaiah: 777 } },
  },
  {
    what: 'a sale for cash and one on credit',
    keys: [
      [
        130,
        '{Alt+Digit1}fnpesticides sale\n{F9}delta\n2{F3}pesticides sale\n\n\ncredit\njayamma\n{F9}hexa\n3{F9}carta\n1{F3}',
      ],
    ],
    meant: { bills: ['Cash 708', 'Jayamma, Guntur 649'] },
  },
  {
    // A search leaves the cursor in its column, here the one behind the price that was typed last.
    what: 'the new prices of two items',
    keys: [
      [
        120,
        '{Alt+Digit3}a{F2}kavac\n{ArrowRight}{ArrowRight}{ArrowRight}{ArrowRight}{ArrowRight}540\n{F3}{F2}imida\n{ArrowLeft}655\n{F3}',
      ],
    ],
    meant: { prices: { ...PRICES, Kavach: 540, Imida: 655 } },
  },
  {
    what: 'two sales, and on to another screen',
    keys: [
      [90, '{Alt+Digit1}fnpesticides sale\n{F9}hexa\n2{F3}pesticides sale\n{F9}hexa\n2{F3}{Alt+Digit2}d'],
    ],
    meant: { bills: ['Cash 354', 'Cash 354'] },
  },
  {
    what: 'a sale that is held and taken up again',
    keys: [
      [100, '{Alt+Digit1}fnpesticides sale\n\n\ncredit\ndurga\n{F9}carta\n4{F7}{Alt+Digit1}'],
      [300, 'z\n'],
      [100, '{F9}delta\n2{F3}'],
    ],
    meant: { bills: ['Durga Prasad, Guntur 1180'] },
  },
  {
    what: 'a new customer and his bill',
    keys: [
      [
        115,
        '{Alt+Digit2}a{F9}Kondaiah\nTenali\ncustomer\n{F3}{Alt+Digit1}fnpesticides sale\n\n\ncredit\nkondaiah\n{F9}hexa\n2{F3}',
      ],
    ],
    meant: { bills: ['Kondaiah, Tenali 354'] },
  },
  {
    what: 'two new customers, and a bill for each',
    keys: [
      [
        115,
        '{Alt+Digit2}a{F9}Sita\nTenali\ncustomer\n{F3}{Alt+Digit2}a{F9}Rama\nTenali\ncustomer\n{F3}{Alt+Digit1}fnpesticides sale\n\n\ncredit\nsita\n{F9}hexa\n2{F3}{Alt+Digit1}fnpesticides sale\n\n\ncredit\nrama\n{F9}hexa\n1{F3}',
      ],
    ],
    meant: { bills: ['Sita, Tenali 354', 'Rama, Tenali 177'] },
  },
];

test('whoever types ahead at a second computer has all in the books as he meant it, whichever answer takes long', async () => {
  const counters = Object.entries(LATE_ANSWERS).map(([answer, late]) => typeAll(answer, late));
  await Promise.all(counters);
}, 600_000);

async function typeAll(answer: string, late: readonly RegExp[]): Promise<void> {
  const shop = await openShop();
  const line = await SlowLine.open(shop.engine);
  const page = await line.context.newPage();
  await page.goto(PAGE_ORIGIN);
  await page.getByRole('button', { name: 'Transactions' }).waitFor();
  const meant: Booked = { bills: [], received: {}, prices: PRICES };
  for (const { what, keys, meant: more } of TYPED) {
    line.answersLate(...late);
    for (const [ms, typed] of keys) await type(page, typed, ms);
    Object.assign(meant, more, { bills: [...meant.bills, ...(more.bills ?? [])].sort() });
    await expect
      .poll(() => booked(shop), { ...PATIENCE, message: `${what}; late answer: ${answer}` })
      .toEqual(meant);
  }
}

async function type(page: Page, keys: string, delay: number): Promise<void> {
  for (const [key, name] of keys.matchAll(/\{([^}]+)\}|[\s\S]/g)) {
    if (name) await page.keyboard.press(name, { delay });
    else await page.keyboard.type(key, { delay });
  }
}

async function openShop(): Promise<Shop> {
  const shop = await Shop.open();
  for (const name of CUSTOMERS) await shop.addAccount(name, 'Customer');
  for (const [name, sale_price] of Object.entries(PRICES)) {
    await shop.addProduct(name.toUpperCase(), `${name.slice(0, 2).toUpperCase()}1`, {
      sale_price,
      mrp: 1_000,
    });
  }
  const { data }: { data: DocumentBooks } = await shop.read('document-books');
  const items: StockItem[] = await shop.read('items');
  const sold = items.filter(({ sku }) => sku === 'FI1').map(({ id }) => id);
  const book = data.series.find(({ series }) => series === 'P-')?.id;
  await shop.write('quick-bill', { ...NEW_QUICK_BILL, items: sold, book }, 'PUT');
  return shop;
}

async function booked(shop: Shop): Promise<Booked> {
  const register: { data: ColumnsByDay<DocumentRegisterRow> } = await shop.read(`document-register?${YEAR}`);
  const accounts: Account[] = await shop.read('accounts');
  const items: StockItem[] = await shop.read('items');
  const paid = accounts.filter(
    ({ legal_name, total_credit }) => CUSTOMERS.includes(legal_name) && total_credit,
  );
  const nameOf = ({ name }: StockItem) => name.replace(' 1ltr', '');
  return {
    bills: recordsOfDays(register.data)
      .map(({ party, net }) => `${party} ${net}`)
      .sort(),
    received: Object.fromEntries(paid.map(({ legal_name, total_credit }) => [legal_name, total_credit])),
    prices: Object.fromEntries(
      items.filter(item => nameOf(item) in PRICES).map(item => [nameOf(item), item.sale_price]),
    ),
  };
}
