import type { Random } from '../../engine/src/sample/random';
import { CUSTOMERS, EXPENSES, type MeantDocument, type Posting, SUPPLIERS, type Till } from './meant-books';

const SALE_PRICE = 118;
const PURCHASE_PRICE = 90;

export interface Entry {
  name: string;
  /** The keys that open its screen from the menu. */
  menu: string;
  till?: Till;
  /** What is typed. Between its parts the clerk may be interrupted. */
  parts: readonly string[];
  documents: readonly Omit<MeantDocument, 'date'>[];
}

type Draw = (random: Random) => Omit<Entry, 'name'>;

const ENTRIES: Record<string, Draw> = {
  receipts: random => moneySheet(random, true),
  payments: random => moneySheet(random, false),
  journal: random => {
    const [salary, paid] = [newAmount(random), newAmount(random)];
    const supplier = random.pick(SUPPLIERS);
    return {
      menu: '1dn',
      parts: [
        `salaries\n\n${salary}\n`,
        `${supplier}\n\n${paid}\n`,
        `cash\n\n\n${(salary + paid).toFixed(2)}\n`,
      ],
      documents: [document(0, ['Salaries', salary], [supplier, paid], ['Cash', -salary - paid])],
    };
  },
  'cash sale': random => sale(random, '1fn', 'pesticides sale\n', 'Cash'),
  'credit sale': random => {
    const customer = random.pick(CUSTOMERS);
    return sale(random, '1fn', `pesticides sale\n\n\ncredit\n${customer}\n`, customer);
  },
  'multi-book sale': random => sale(random, '1g', 'walk in\n', 'Cash'),
  'quick bill': random => {
    const units = random.between(1, 15);
    return { menu: '1qn', parts: [`${units}`], documents: [document(-units, ['Cash', units * SALE_PRICE])] };
  },
  purchase: random => {
    const units = random.between(10, 90);
    const supplier = random.pick(SUPPLIERS);
    return {
      menu: '1en',
      parts: [`pesticides purchase\nB${newAmount(random)}\n\n\n\n\n${supplier}\n`, `{F9}ng1\n${units}`],
      documents: [document(units, [supplier, -units * PURCHASE_PRICE])],
    };
  },
  damage: random => {
    const units = random.between(1, 9);
    return { menu: '1v', parts: [`{F9}ng1\n\n${units}`], documents: [document(-units)] };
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
    parts: rows.map(({ party, amount }) => `${party}\n\n${amount}\n`),
    documents: rows.map(({ party, amount }) => {
      const moved = isReceipt ? amount : -amount;
      return { ...document(0, [till, moved], [party, -moved]), isReceipt };
    }),
  };
}

function sale(random: Random, menu: string, header: string, debtor: Posting[0]): Omit<Entry, 'name'> {
  const lines = Array.from({ length: random.between(1, 3) }, () => random.between(1, 20));
  const units = lines.reduce((sum, line) => sum + line, 0);
  return {
    menu,
    parts: [header, ...lines.map(line => `{F9}ng1\n${line}`)],
    documents: [document(-units, [debtor, units * SALE_PRICE])],
  };
}

function document(units: number, ...postings: Posting[]): Omit<MeantDocument, 'date'> {
  return { units, postings };
}
