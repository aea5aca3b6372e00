import { roundToPaise } from '@zarvo/values/rounding';
import type { Random } from '../../engine/src/sample/random';
import { CUSTOMERS, EXPENSES, type MeantDocument, type Posting, SUPPLIERS, type Till } from './meant-books';

export const SALE_PRICE = 118;
const PURCHASE_PRICE = 90;

export interface Part {
  keys: string;
  /** The field where the keys leave the clerk. */
  leadsTo: string;
}

export interface Entry {
  name: string;
  /** The keys that open its screen from the menu. */
  menu: string;
  till?: Till;
  /** Between them the clerk may be interrupted. */
  parts: readonly Part[];
  documents: readonly Omit<MeantDocument, 'date'>[];
}

type Draw = (random: Random) => Omit<Entry, 'name'>;

const ENTRIES: Record<string, Draw> = {
  receipts: random => moneySheet(random, true),
  payments: random => moneySheet(random, false),
  journal: random => {
    const [salary, moved] = [newAmount(random), newAmount(random)];
    const isPaid = random.chance(0.5);
    const supplier: Posting = [random.pick(SUPPLIERS), isPaid ? moved : -moved];
    const cash = -roundToPaise(salary + supplier[1]);
    const postings: Posting[] = [['Salaries', salary], supplier, ['Cash', cash]];
    return {
      menu: '1dn',
      parts: postings.map(([account, amount], row) => ({
        keys: amount > 0 ? `${account}\n\n${amount}\n` : `${account}\n\n\n${-amount}\n`,
        leadsTo: `Account, row ${row + 2}`,
      })),
      documents: [{ ...document(0, ...postings), kind: 'journal' }],
    };
  },
  'cash sale': random => sale(random, '1fn', { keys: 'pesticides sale\n', leadsTo: 'bill-date' }, 'Cash'),
  'credit sale': random => {
    const customer = random.pick(CUSTOMERS);
    const header = { keys: `pesticides sale\n\n\ncredit\n${customer}\n`, leadsTo: 'bill-vehicle' };
    const entry = sale(random, '1fn', header, customer);
    return { ...entry, documents: entry.documents.map(bill => ({ ...bill, kind: 'credit sale' })) };
  },
  'multi-book sale': random => sale(random, '1g', { keys: 'walk in\n', leadsTo: 'bill-place' }, 'Cash'),
  'quick bill': random => {
    const units = random.between(1, 15);
    return {
      menu: '1qn',
      parts: [{ keys: `${units}`, leadsTo: '' }],
      documents: [document(-units, ['Cash', units * SALE_PRICE])],
    };
  },
  purchase: random => {
    const units = random.between(10, 90);
    const supplier = random.pick(SUPPLIERS);
    return {
      menu: '1en',
      parts: [
        {
          keys: `pesticides purchase\nB${newAmount(random)}\n\n\n\n\n${supplier}\n`,
          leadsTo: 'bill-vehicle',
        },
        line(1, `${units}`),
      ],
      documents: [document(units, [supplier, -units * PURCHASE_PRICE])],
    };
  },
  // Whoever returns goods here has no bill in the books that they could come from.
  'sales return': random => {
    const units = random.between(1, 9);
    const name = `stranger ${newAmount(random)}`;
    return {
      menu: '1en',
      parts: [
        {
          keys: `pesticides sales return\nR${newAmount(random)}\n\n\n\ncash\n${name}\n`,
          leadsTo: 'bill-place',
        },
        line(1, `${units}\n${SALE_PRICE}`),
      ],
      documents: [document(units, ['Cash', -units * SALE_PRICE])],
    };
  },
  'purchase return': random => {
    const units = random.between(1, 9);
    const name = `stranger ${newAmount(random)}`;
    return {
      menu: '1fn',
      parts: [
        { keys: `pesticides purchase return\n\n\ncash\n${name}\n`, leadsTo: 'bill-place' },
        line(1, `${units}\n${PURCHASE_PRICE}`),
      ],
      documents: [document(-units, ['Cash', units * PURCHASE_PRICE])],
    };
  },
  // A customer brings them: a purchase asks about goods that its supplier has sent before.
  'goods in': random => {
    const units = random.between(1, 9);
    const keys = `{F9}ng1\n\n${units}\n\n\n${random.pick(CUSTOMERS)}\n`;
    return { menu: '1p', parts: [{ keys, leadsTo: 'D.C. No' }], documents: [document(units)] };
  },
  damage: random => {
    const units = random.between(1, 9);
    const parts = [{ keys: `{F9}ng1\n\n${units}`, leadsTo: 'Qty lost' }];
    return { menu: '1v', parts, documents: [document(-units)] };
  },
};

/** An amount by which its document is found in any report: others hardly ever have it. */
export function newAmount(random: Random): number {
  return random.between(10_000, 9_999_999) / 100;
}

export function drawEntry(random: Random): Entry {
  const [name, draw] = random.pick(Object.entries(ENTRIES));
  return { name, ...draw(random) };
}

export function drawReceipts(random: Random): Entry {
  return { name: 'receipts', ...moneySheet(random, true) };
}

/** Receipts go into one till and payments come out of the other, each row as a voucher of its own. */
function moneySheet(random: Random, isReceipt: boolean): Omit<Entry, 'name'> {
  const till = isReceipt ? 'Cash' : 'Petty Cash';
  const rows = Array.from({ length: random.between(1, 4) }, () => ({
    party: random.pick(isReceipt ? CUSTOMERS : [...SUPPLIERS, ...EXPENSES]),
    amount: newAmount(random),
  }));
  return {
    menu: isReceipt ? '1bn' : '1cn',
    till,
    parts: rows.map(({ party, amount }, row) => ({
      keys: `${party}\n\n${amount}\n`,
      leadsTo: `${isReceipt ? 'Received from' : 'Paid to'}, row ${row + 2}`,
    })),
    documents: rows.map(({ party, amount }) => {
      const moved = isReceipt ? amount : -amount;
      return { ...document(0, [till, moved], [party, -moved]), ...(isReceipt && { kind: 'receipt' }) };
    }),
  };
}

function sale(random: Random, menu: string, header: Part, debtor: Posting[0]): Omit<Entry, 'name'> {
  const lines = Array.from({ length: random.between(1, 3) }, () => random.between(1, 20));
  const units = lines.reduce((sum, line) => sum + line, 0);
  return {
    menu,
    parts: [header, ...lines.map((sold, place) => line(place + 1, `${sold}`))],
    documents: [document(-units, [debtor, units * SALE_PRICE])],
  };
}

/** The shop's item on a bill's next line. */
function line(number: number, figures: string): Part {
  const field = figures.includes('\n') ? 'Rate incl.' : 'Units';
  return { keys: `{F9}ng1\n${figures}`, leadsTo: `${field}, line ${number}` };
}

function document(units: number, ...postings: Posting[]): Omit<MeantDocument, 'date'> {
  return { units, postings };
}
