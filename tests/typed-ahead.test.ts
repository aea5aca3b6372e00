/*
 * Plays keystrokes into the page at a typist's pace, without waiting for answers, and checks that
 * the books end up as the typist meant. The lists of entries are plain data: typeAll opens a shop,
 * puts a slow line between its engine and the page, and works through one list in order. In the
 * keys, braces hold either a key or a step of stepsOf, such as cutting the line. The result is
 * read from the shop itself, not from the page. Entries of one list share a shop, so what each
 * expects adds to what the ones before it left there.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { type ColumnsByDay, recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import type { DocumentRegisterRow } from '@zarvo/native-contract/books/documents/document-register';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { NEW_QUICK_BILL } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { ACTOR_HEADER } from '@zarvo/native-contract/headers';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { Shop } from './shop';
import { SlowLine } from './slow-line';

/**
 * How long the books may take to catch up with one entry. It is well below the ten minutes of a
 * whole test, so an entry that never arrives fails at its own poll, whose message names it.
 */
const PATIENCE = { timeout: 120_000 };
const YEAR = 'start_date=2026-04-01&end_date=2027-03-31';
/**
 * These exist before anybody types. The same list limits what booked reports as received, so
 * customers added while typing show up in the bills but not there.
 */
const CUSTOMERS = ['Kotaiah', 'Jayamma', 'Durga Prasad'];
/**
 * Sale prices, from which the expected amounts follow: three Cartap make 3 × 118 = 354, and three
 * Hexa Star with one Cartap make 3 × 177 + 118 = 649. The first two letters of a name become its
 * SKU in openShop, so they have to differ between the names.
 */
const PRICES = {
  Cartap: 118,
  'Delta Plus': 354,
  'Fipro Gold': 295,
  'Hexa Star': 177,
  Imida: 649,
  Kavach: 500,
};

/**
 * Matched against a method and a path together. The end is anchored, so a path that goes on behind
 * these names is not taken for a save.
 */
const SAVE = /^(POST|PUT) .*\/(outward-invoice|accounting-vouchers|stock\/\w+)$/;
/**
 * The requests whose answers are held up, by a name that appears in the failure message. Each key
 * gets a counter and a shop of its own, so one kind of delay cannot disturb the books of another.
 */
const LATE_ANSWERS = {
  none: [],
  'that to the question before the first save': [/^GET .*\/version$/],
  'that to the save': [SAVE],
  'that with the items after it': [SAVE, /^GET .*\/items$/],
};

/**
 * The part of the books that the tests compare, as a whole: a bill too many fails just as a
 * missing one does.
 */
interface Booked {
  /** Each bill by its party and its amount. */
  bills: string[];
  /** What customers have paid. */
  received: Record<string, number>;
  /**
   * Prices by the names in PRICES. An entry that changes some has to spread the others in as well,
   * because the whole record is compared.
   */
  prices: Record<string, number>;
}

/**
 * One thing that somebody does, with its outcome. What is left out of `meant` has to stay as the
 * entries before left it, so an empty one says that nothing new may be booked.
 */
interface Typing {
  what: string;
  /**
   * A new line is Enter, and `{F9}` the key of that name. Each key takes as long as the number before its keys says.
   * `{See Receipts}` waits for that text, and `stepsOf` has what else may happen in between.
   */
  keys: readonly (readonly [ms: number, keys: string])[];
  /** What the books have by it. */
  meant: Partial<Booked>;
  /** The sentence by which its user hears that the rest of it isn't booked. */
  told?: string;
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

/**
 * Stops before Enter, because what follows differs: CREDIT brings its own, and other entries go
 * straight on with `{F9}`.
 */
const SALE = '{Alt+Digit1}fnpesticides sale';
/**
 * Begins with the Enter that SALE leaves out and ends with one, so that the customer's name can
 * follow directly.
 */
const CREDIT = '\n\n\ncredit\n';
/**
 * Opens Drafts, takes the entry under the cursor and adds two Delta Plus before saving. A held
 * bill with one Cartap thus becomes 118 + 2 × 354 = 826, and the party on it tells which draft was
 * taken.
 */
const TAKE_UP = '{Alt+Digit1}z\n{F9}delta\n2{F3}';

/**
 * The same where the line is dead for some seconds, or where somebody goes on from what he has only just left. Each list
 * is typed at a counter of its own.
 */
const TYPED_ON: readonly (readonly Typing[])[] = [
  [
    {
      what: 'a customer who is added from his bill',
      keys: [[110, `${SALE}${CREDIT}Rama{Alt+KeyN}\nTenali{F3}{F9}hexa\n3{F3}`]],
      meant: { bills: ['Rama, Tenali 531'] },
    },
    {
      what: 'one who is added right behind the goods',
      keys: [[75, `${SALE}{F9}hexa\n4{Control+ArrowUp}${CREDIT}Sita{Alt+KeyN}\nTenali{F3}{F3}`]],
      meant: { bills: ['Sita, Tenali 708'] },
    },
    {
      what: 'the same while the line is dead',
      keys: [
        [75, `${SALE}{F9}hexa\n5{See 885.00}{Lose entry-drafts}{Control+ArrowUp}${CREDIT}Gita{Alt+KeyN}`],
        [75, '\nTenali{F3}{F3}{Cut}{See Leave and lose these changes?}{Mend}'],
      ],
      meant: { bills: ['Gita, Tenali 885'] },
    },
    {
      what: 'a receipt whose save was forgotten before the next one',
      keys: [[100, '{Alt+Digit1}bnkotaiah\n\n777\n{Alt+Digit1}bnjayamma\n\n55\n{F3}']],
      meant: { received: { Jayamma: 55 } },
      told: 'The unfinished entry is kept in Drafts (1 Z).',
    },
    {
      what: 'the menu while editing is paused',
      keys: [[100, '{Alt+Digit1}fn{NoEditing}pest{Alt+Digit1}']],
      meant: {},
      told: "What you typed while editing was paused wasn't taken.",
    },
  ],
  [
    {
      what: 'the bill that was held last, though Drafts was looked at before',
      keys: [
        [100, `${SALE}${CREDIT}jayamma\n{F9}carta\n1{F7}{Alt+Digit1}z{See Jayamma, Guntur}`],
        [100, `${SALE}${CREDIT}durga\n{F9}carta\n1{F7}${TAKE_UP}`],
      ],
      meant: { bills: ['Durga Prasad, Guntur 826'] },
    },
    {
      what: 'the one held before a bill that is still being saved',
      keys: [[100, `${SALE}${CREDIT}kotaiah\n{F9}hexa\n2{Kept}{F3}${TAKE_UP}`]],
      meant: { bills: ['Jayamma, Guntur 826', 'Kotaiah, Guntur 354'] },
    },
    {
      what: 'the one held here, though somebody types a newer one at the main device, and the line is dead',
      keys: [
        [100, `${SALE}${CREDIT}jayamma\n{F9}carta\n1{Kept}{F7}{Held}{MainDevice}`],
        [110, `{Cut}${TAKE_UP}{Alt+Digit1}bnkotaiah\n\n787\n{F3}{Mend}`],
      ],
      meant: { bills: ['Jayamma, Guntur 826'], received: { Kotaiah: 787 } },
    },
  ],
  [
    {
      what: 'a quick bill that is begun on a dead line',
      keys: [
        [100, '{Alt+Digit1}b{See Receipts}{Cut}{Alt+Digit1}qn40'],
        [700, '{F3}'],
        [100, '{Alt+Digit1}b'],
        [700, 'n'],
        [100, 'kotaiah\n\n515\n{F3}{Mend}'],
      ],
      meant: { bills: ['Cash 11800'], received: { Kotaiah: 515 } },
    },
    {
      what: 'a refused bill that is held at once',
      keys: [
        [80, `${SALE}{F9}hexa\n`],
        [600, '{F3}'],
        [80, '{F7}'],
      ],
      meant: {},
      told: 'Held in Drafts.',
    },
    {
      what: 'a new customer who could not be saved, and a receipt',
      keys: [
        [110, '{Alt+Digit2}a{F9}Eknath\nTenali\ncustomer\n{Cut}{F3}{Alt+Digit1}bnjayamma\n\n781\n{F3}'],
        // Whoever has read the question leaves.
        [1_000, '{See Leave and lose them?}{Mend}{Shift}{Alt+KeyX}'],
      ],
      meant: { received: { Kotaiah: 515, Jayamma: 781 } },
    },
    {
      what: 'a new price that could not be saved, and other goods with theirs',
      keys: [
        [110, '{Alt+Digit3}a{F2}kavac\n{ArrowRight}{ArrowRight}{ArrowRight}{ArrowRight}{ArrowRight}751\n'],
        [110, '{Lose stock}{F3}{F2}imida\n{ArrowLeft}242\n{Cut}{F3}{Alt+Digit1}enpesticides sales return\n'],
        [110, 'R7\n\n\n\ncash\nraitu\n{F9}carta\n3\n900{F3}{Mend}'],
      ],
      meant: {},
      told: "What you typed after the save wasn't taken.",
    },
  ],
];

test('whoever types ahead at a second computer has all in the books as he meant it, whichever answer takes long', async () => {
  // The counters run side by side, and each has opened its own shop, so the same customers and
  // amounts can be typed at all of them.
  const counters = Object.entries(LATE_ANSWERS).map(([answer, late]) => typeAll(answer, late));
  await Promise.all(counters);
}, 600_000);

test('nothing typed ahead is lost without a word while the line is dead, nor gets into what was left before', async () => {
  // No answer is late here. The trouble comes from the steps within the keys, such as `{Cut}` and
  // `{Lose stock}`.
  await Promise.all(TYPED_ON.map(typed => typeAll('none', [], typed)));
}, 600_000);

/**
 * Plays the entries in order on one page that is never reloaded, so whatever an entry leaves on
 * the screen is where the next one starts. After the keys of an entry it waits for the sentence in
 * `told`, if there is one, and then until the books match all that has been meant so far.
 */
async function typeAll(answer: string, late: readonly RegExp[], entries = TYPED): Promise<void> {
  const shop = await openShop();
  const line = await SlowLine.open(shop.engine);
  const page = await line.context.newPage();
  await page.goto(PAGE_ORIGIN);
  await page.getByRole('button', { name: 'Transactions' }).waitFor();
  // Grows with each entry. It starts with the prices that openShop has set and with no bills or
  // payments.
  const meant: Booked = { bills: [], received: {}, prices: PRICES };
  const steps = stepsOf(page, line, shop);
  for (const { what, keys, meant: more, told } of entries) {
    // Set anew for each entry, before its first key, so that its own requests meet the delay.
    line.answersLate(...late);
    for (const [ms, typed] of keys) await type(page, typed, ms, steps);
    if (told) {
      // He hears it at once, and of nothing else that would be lost.
      await page.getByText(told).first().waitFor({ timeout: 10_000 });
      // A count does not wait: it takes the page as it is at the moment the expected sentence has
      // appeared.
      expect(await page.getByText('Bill not saved').count()).toBe(0);
    }
    // Bills are added to the earlier ones, while `received` and `prices` replace them. That is why
    // the receipt of 781 from Jayamma is listed together with the 515 that Kotaiah had paid
    // before. Sorting matches the order in which booked returns the bills.
    Object.assign(meant, more, { bills: [...meant.bills, ...(more.bills ?? [])].sort() });
    // Saves may still be under way after the last key, hence a poll. It ends at the first match,
    // and a bill booked twice later on would still fail the next entry, since that compares the
    // complete list.
    await expect
      .poll(() => booked(shop), { ...PATIENCE, message: `${what}; late answer: ${answer}` })
      .toEqual(meant);
  }
}

/**
 * Steps by the name in braces. The text behind the name is passed on, and is empty where there is
 * none.
 */
type Steps = Readonly<Record<string, (text: string) => unknown>>;

/** What happens between two keys. */
function stepsOf(page: Page, line: SlowLine, shop: Shop): Steps {
  // An entry that is kept as a draft has the draft's id in the page's address.
  const isKept = (url: URL) => url.searchParams.has('draft');
  return {
    // The same text may also stand in a hidden part of the page, which must not count as seen.
    See: text => page.getByText(text).filter({ visible: true }).first().waitFor(),
    Kept: () => page.waitForURL(isKept),
    // Belongs after `{Kept}` and `{F7}`. Without `{Kept}` the address may not have a draft yet,
    // and the wait would be over before anything was held.
    Held: () => page.waitForURL(url => !isKept(url)),
    // An entry that cuts the line has to mend it before its keys end, or its saves could not reach
    // the books that are polled next.
    Cut: () => line.cut(),
    Mend: () => line.mend(),
    Lose: what => line.loses(new RegExp(`^PUT .*/${what}/`)),
    MainDevice: () => typeAtMainDevice(shop),
    // Waits until the page has disabled its fields, so that the next keys really fall into the
    // pause. No step turns editing on again, so the entry that uses this stands last in its list.
    NoEditing: () => {
      line.mayEdit = false;
      return page.locator('fieldset:disabled').waitFor();
    },
  };
}

async function type(page: Page, keys: string, delay: number, steps: Steps): Promise<void> {
  // Splits the keys into single strokes. `{See 885.00}` gives the name `See` and the text
  // `885.00`, `{F9}` gives a name alone, and any other character, a line break included, gives
  // neither. Steps are looked up first, so none may bear the name of a key.
  for (const [key, name = '', text = ''] of keys.matchAll(/\{([\w+]+)(?: ([^}]+))?\}|[\s\S]/g)) {
    const step = steps[name];
    if (step) await step(text);
    else if (name) await page.keyboard.press(name, { delay });
    else await page.keyboard.type(key, { delay });
  }
}

/** Somebody begins a bill at the main device: that of the newest draft, for another customer. */
async function typeAtMainDevice(shop: Shop): Promise<void> {
  const { data: drafts }: { data: ListedEntryDraft[] } = await shop.read('entry-drafts');
  const { data: draft } = await shop.read(`entry-drafts/${drafts[0]?.id}`);
  const typist = JSON.stringify({ name: 'Lakshmi', device: 'Office', device_id: 'office' });
  const headers = { [ACTOR_HEADER]: Buffer.from(typist).toString('base64') };
  // The copy goes under an id of its own as a first revision, so the draft it is made from stays
  // as it was.
  const body = { ...draft, party: 'Durga Prasad', revision: 0, kept: undefined };
  const { status } = await shop.engine.call('PUT', '/api/zarvo/entry-drafts/maindevicedraft', body, headers);
  expect(status).toBe(200);
}

/**
 * Fills a shop before the page is opened. The quick bill comes last, because its settings refer to
 * the ids of an item and a series that have to be read first.
 */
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
  // Fipro Gold alone, by the SKU made above. A quick bill for 3 is therefore 3 × 295 = 885, and
  // one for 40 is 11800.
  const sold = items.filter(({ sku }) => sku === 'FI1').map(({ id }) => id);
  const book = data.series.find(({ series }) => series === 'P-')?.id;
  await shop.write('quick-bill', { ...NEW_QUICK_BILL, items: sold, book }, 'PUT');
  return shop;
}

/**
 * Reduces the register, the accounts and the items to what the entries can state. Bills are
 * sorted, so the order in which slow saves arrive doesn't matter.
 */
async function booked(shop: Shop): Promise<Booked> {
  const register: { data: ColumnsByDay<DocumentRegisterRow> } = await shop.read(`document-register?${YEAR}`);
  const accounts: Account[] = await shop.read('accounts');
  const items: StockItem[] = await shop.read('items');
  // Customers without a payment are left out, so that an entry need not list them with zero.
  const paid = accounts.filter(
    ({ legal_name, total_credit }) => CUSTOMERS.includes(legal_name) && total_credit,
  );
  // The items come back with their pack size in the name, which the keys of PRICES don't have.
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
