/*
 * Turns the answered lines of a book into the rows of its list, with headings, totals and balances
 * set between them as notes. buildMoneyBook wraps the lines as entries, groups them, and goes
 * through the groups in order with one running balance, so a day opens with what the day before
 * closed with. The view it returns also feeds the printed totals. A running balance is a signed
 * number, above zero in debit, while a balance note holds the amount without its sign and names
 * the side apart.
 */
import { joined } from '@zarvo/native-contract/books/columns';
import { formatDate } from '@zarvo/values/format';
import { roundToPaise, toPaise } from '@zarvo/values/rounding';
import { type Steps, visitEach } from '@zarvo/values/steps';
import { compareText } from '@zarvo/values/text-order';
import { formatAmountOrBlank, formatBalance } from '~/kit/figures/formats';
import type { PrintTotal } from '~/kit/report/print/print-model';
import type { ReportModelResult } from '~/kit/report/report-view';
import { parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import type { MoneyBookLine, MoneyBookSource } from './answers';
import {
  type MoneyBookKind,
  type MoneyFigure,
  type MoneyFigures,
  moneyBookFigures,
  moneyBookKinds,
} from './kinds';
import { MONEY_BOOK_SORT_KEYS } from './route';

/** A row between the lines: a balance, a heading or a total. */
interface MoneyBookNote {
  kind: 'note';
  id: string;
  role: 'opening' | 'day' | 'total' | 'close';
  /**
   * Empty for the opening balance of the book, which belongs to no day.
   */
  date: string;
  label: string;
  /**
   * A figure that doesn't apply to the note is left out, and its column stays blank.
   */
  figures: Partial<MoneyFigures>;
  /** The side of each figure that is a balance. */
  sides: Partial<Record<MoneyFigure, 'Dr' | 'Cr'>>;
}

/** A line in its place. It reads what it tells when that is asked for, as the line itself does. */
class MoneyBookEntry implements MoneyBookLine {
  readonly kind = 'line';

  /**
   * The lines are the whole answer in its own order and place is an index into it, so the
   * neighbours of a line don't change when a day is sorted.
   */
  constructor(
    private readonly line: MoneyBookLine,
    private readonly lines: readonly MoneyBookLine[],
    private readonly place: number,
  ) {}

  /** Stays the same when lines come or go before this one: the cursor stands on a line by its id. */
  get id() {
    // Counts the earlier lines of the same document and account: two legs of voucher V on account
    // A end in :0 and :1. The walk stops at the first line of another document, so the ids differ
    // only as long as the lines of a document stand together.
    const { line, lines, place } = this;
    const document = documentOf(line);
    let sameBefore = 0;
    for (let at = place - 1; at >= 0; at -= 1) {
      const before = lines[at];
      if (!before || documentOf(before) !== document) break;
      if (before.accountId === line.accountId) sameBefore += 1;
    }
    return `line:${document}:${line.accountId}:${sameBefore}`;
  }
  get date() {
    return this.line.date;
  }
  get ref() {
    return this.line.ref;
  }
  get type() {
    return this.line.type;
  }
  get account() {
    return this.line.account;
  }
  get accountId() {
    return this.line.accountId;
  }
  get narration() {
    return this.line.narration;
  }
  get cheque() {
    return this.line.cheque;
  }
  get subaccount() {
    return this.line.subaccount;
  }
  /**
   * Builds a new object on each read, so a loop over many lines should read it once per line.
   * Figures missing from the line become zero.
   */
  get figures(): MoneyFigures {
    const { receipt = 0, credit = 0, debit = 0, payment = 0 } = this.line.figures;
    return { receipt, credit, debit, payment };
  }
  get voucherId() {
    return this.line.voucherId;
  }
  get invoiceId() {
    return this.line.invoiceId;
  }
  /** Whether the line before belongs to another document. */
  get firstOfVoucher() {
    const before = this.lines[this.place - 1];
    return !before || documentOf(before) !== documentOf(this.line);
  }
}

/**
 * An empty id falls through to the next. Lines with neither id count as one document when they
 * share date and ref.
 */
function documentOf({ voucherId, invoiceId, date, ref }: MoneyBookLine): string {
  return voucherId || invoiceId || `${date}|${ref}`;
}

export type MoneyBookRow = MoneyBookEntry | MoneyBookNote;

export interface MoneyBookView extends ReportModelResult<MoneyBookRow> {
  rows: MoneyBookRow[];
  totals: MoneyFigures;
  /** How many days there are; 0 in a book that isn't told by day. */
  days: number;
  hasCheque: boolean;
  hasSubaccount: boolean;
  /** The opening balance, above zero in debit; books without balances have none. */
  opening?: number;
  closing?: number;
}

/** Lays the lines out in days with their balances. Sorting orders the lines of each day and moves nothing else. */
export function* buildMoneyBook(
  { opening, lines: answered }: MoneyBookSource,
  { kind, sort: sortText }: { kind: MoneyBookKind; sort: string },
): Steps<MoneyBookView> {
  const shape = moneyBookKinds[kind];
  const { sides } = shape;
  // Balances need both a layout with sides and an answer with an opening. Lacking either, the book
  // gets no balance notes and the view has no opening or closing.
  const hasBalances = sides !== undefined && opening !== undefined;
  const entries: MoneyBookEntry[] = [];
  yield* visitEach(answered, (line, place) => {
    entries.push(new MoneyBookEntry(line, answered, place));
  });
  const sort = parseSortSpec(sortText, MONEY_BOOK_SORT_KEYS);
  const rows: MoneyBookRow[][] = [];
  const lines: MoneyBookRow[][] = [];
  const totals: MoneyFigures = { receipt: 0, credit: 0, debit: 0, payment: 0 };
  let balance = opening ?? 0;
  if (hasBalances && shape.openingLine) {
    rows.push([note('opening', '', 'Opening Balance', balanceFigure(kind, balance))]);
  }
  // A book not told by day is a single group, even when empty. A book by day without entries has
  // no groups, and so no day headings or totals.
  const groups = shape.byDay ? daysOf(entries) : [entries];
  for (const group of groups) {
    // Pauses before each group, so a long book can be laid out in pieces.
    yield;
    const date = group[0]?.date ?? '';
    // Kept before the balance moves on, because both the heading and the folded total need it.
    const dayOpening = balance;
    if (shape.byDay) {
      rows.push([
        hasBalances && shape.dayOpening
          ? note('day', date, `${formatDate(date)}  Day Opening Balance`, balanceFigure(kind, dayOpening))
          : note('day', date, formatDate(date)),
      ]);
    }
    // toSorted leaves the group itself in the answered order.
    const sorted = sort.length ? group.toSorted(comparison(sort)) : group;
    rows.push(sorted);
    lines.push(sorted);
    const sums = sumEntries(group);
    // Rounding after each group keeps binary fractions from piling up over a long period.
    for (const key of moneyBookFigures) totals[key] = roundToPaise(totals[key] + sums[key]);
    // An opening of 100 with 40 in debit and 30 in credit leaves 110, which is the opening of the
    // next day.
    if (sides) balance = roundToPaise(balance + sums[sides.debit] - sums[sides.credit]);
    if (shape.dayTotals) {
      // Only the columns of this book get a total, though all four figures are summed.
      const figures = Object.fromEntries(shape.figures.map(({ key }) => [key, sums[key]]));
      if (hasBalances && shape.dayTotals === 'folded') {
        // The opening is added without its sign on the side it belongs to: with an opening of -50
        // and payments of 30, the Payments total is 80.
        const side = dayOpening < 0 ? sides.credit : sides.debit;
        figures[side] = roundToPaise(sums[side] + Math.abs(dayOpening));
      }
      rows.push([note('total', date, 'Total', { figures })]);
    }
    if (hasBalances && shape.dayClose) {
      rows.push([note('close', date, 'Day Closing Balance', balanceFigure(kind, balance))]);
    }
  }
  // The rows include the notes; the lines are the entries alone, in the same sorted order.
  return {
    rows: joined(rows),
    lines: joined(lines),
    count: entries.length,
    totals,
    days: shape.byDay ? groups.length : 0,
    hasCheque: entries.some(({ cheque }) => cheque),
    hasSubaccount: entries.some(({ subaccount }) => subaccount),
    ...(hasBalances && { opening, closing: balance }),
  };
}

export function moneyBookPrintTotals(kind: MoneyBookKind, view: MoneyBookView): PrintTotal[] {
  const { figures } = moneyBookKinds[kind];
  // A zero total prints as 0.00, where a zero in a line stays blank.
  const sums = figures.map(({ key }) => [key, formatAmountOrBlank(view.totals[key]) || '0.00']);
  const total = { label: 'Total', values: Object.fromEntries(sums) };
  const { opening, closing } = view;
  // Tested against undefined because a balance of zero is still a balance to print.
  if (opening === undefined || closing === undefined) return [total];
  const balance = (label: string, amount: number) => ({ label, values: balanceText(kind, amount) });
  return [balance('Opening Balance', opening), total, balance('Closing Balance', closing)];
}

/** A figure as it stands in its column: a balance with its side, and nothing for zero. */
export function bookFigure(row: MoneyBookRow, key: MoneyFigure): string {
  const amount = row.figures[key] ?? 0;
  // Credit gets its minus back before formatting: 250 on side Cr goes to formatBalance as -250.
  const side = row.kind === 'note' ? row.sides[key] : undefined;
  return side ? formatBalance(side === 'Cr' ? -amount : amount) : formatAmountOrBlank(amount);
}

/** The lines in lists for each day: the engine gives them in the order of their dates. */
function daysOf(entries: readonly MoneyBookEntry[]): MoneyBookEntry[][] {
  const days: MoneyBookEntry[][] = [];
  let first = 0;
  let date = entries[0]?.date;
  // Runs one step past the end, where the missing date differs from the last one and closes the
  // last day. Three lines dated 1, 1 and 2 give the slices 0 to 2 and 2 to 3. A date that came
  // back later would start a second group for the same day.
  for (let place = 1; place <= entries.length; place += 1) {
    const next = entries[place]?.date;
    if (next === date) continue;
    days.push(entries.slice(first, place));
    first = place;
    date = next;
  }
  return days;
}

function sumEntries(entries: readonly MoneyBookEntry[]): MoneyFigures {
  // A year has 150,000 lines: whole paise need no rounding on the way, and each line is read only once.
  let [receipt, credit, debit, payment] = [0, 0, 0, 0];
  for (const { figures } of entries) {
    receipt += toPaise(figures.receipt);
    credit += toPaise(figures.credit);
    debit += toPaise(figures.debit);
    payment += toPaise(figures.payment);
  }
  // Rupees return only here: 0.10 and 0.20 are summed as 10 and 20 paise, and 30 / 100 gives 0.3.
  return { receipt: receipt / 100, credit: credit / 100, debit: debit / 100, payment: payment / 100 };
}

/**
 * The first key that differs decides. When none does, the result is 0 and the stable sort keeps
 * the answered order.
 */
function comparison(sort: readonly SortKey[]): (a: MoneyBookEntry, b: MoneyBookEntry) => number {
  return (a, b) => {
    for (const { key, desc } of sort) {
      // Every key but ref and account is read as a figure. A key that names no figure would give
      // NaN, which counts as no difference.
      const difference =
        key === 'ref' || key === 'account'
          ? compareText(a[key], b[key])
          : a.figures[key as MoneyFigure] - b.figures[key as MoneyFigure];
      if (difference) return desc ? -difference : difference;
    }
    return 0;
  };
}

type BalanceFigure = Pick<MoneyBookNote, 'figures'> & Partial<Pick<MoneyBookNote, 'sides'>>;

/**
 * In the cash book -250 becomes 250 under payment with side Cr. Zero counts as debit.
 */
function balanceFigure(kind: MoneyBookKind, balance: number): BalanceFigure {
  const { sides } = moneyBookKinds[kind];
  if (!sides) return { figures: {} };
  const isCredit = balance < 0;
  const key = isCredit ? sides.credit : sides.debit;
  return { figures: { [key]: Math.abs(balance) }, sides: { [key]: isCredit ? 'Cr' : 'Dr' } };
}

/**
 * Only the column on the balance's side gets a text, made from the signed amount.
 */
function balanceText(kind: MoneyBookKind, balance: number): Record<string, string> {
  const { figures } = balanceFigure(kind, balance);
  return Object.fromEntries(Object.keys(figures).map(key => [key, formatBalance(balance)]));
}

/**
 * The id joins role and date, so it is unique while each day has one group. Without a date it is
 * the role alone, and the paper finds the opening row by that id.
 */
function note(
  role: MoneyBookNote['role'],
  date: string,
  label: string,
  { figures, sides = {} }: BalanceFigure = { figures: {} },
): MoneyBookNote {
  return { kind: 'note', id: date ? `${role}:${date}` : role, role, date, label, figures, sides };
}
