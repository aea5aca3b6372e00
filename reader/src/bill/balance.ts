import type { SumKind } from './sum-kinds';
import type { PrintedSum } from './sums';

interface Taxes {
  cgst: number;
  sgst: number;
  igst: number;
}

/** What the bill's own sums say of its lines; amounts in paise. */
export interface Balance extends Taxes {
  /** The lines' amounts make the printed sums, to the paisa. */
  agrees: boolean;
  /** With taxes, charges and round off they make the printed total. */
  reachesNet: boolean;
  /** The lines' rates and amounts have their GST inside, as in retail. */
  includesTax: boolean;
  /** What the lines should come to, where they don't. */
  wanted: number | null;
  taxable: number;
  net: number;
  roundOff: number;
  /** Those that are part of the taxable value bear GST. */
  charges: { label: string; kind: 'ADD' | 'ADDG' | 'LESS'; amount: number }[];
}

/** A total is rounded to the rupee at most. */
const MOST_ROUNDING = 100;
/** So many are tried together. */
const MOST_CHARGES = 5;

/**
 * Compares the lines' amounts with the printed sums. Where one digit of a sum is in doubt, or its words were lost, what
 * fits is right.
 */
export function balance(lines: number, sums: PrintedSum[]): Balance {
  const asRead = weigh(lines, sums);
  const fitting = (tries: PrintedSum[][], fewestCharges = 0) => {
    for (const tried of tries) {
      const found = weigh(lines, tried);
      if (found.reachesNet && found.charges.length >= fewestCharges) return found;
    }
    return undefined;
  };
  const ofKind = (...wanted: SumKind[]) =>
    sums.filter(({ kind }) => wanted.includes(kind)).sort((a, b) => b.amount - a.amount);
  // Before it was rounded, or something taken off, a total may have been more than what is to be paid.
  const lesserTotals = ofKind('net')
    .slice(1)
    .map(sum => withTotal(sums, sum));
  if (asRead.reachesNet) {
    const charges = ofKind('add', 'less').length;
    return (asRead.charges.length < charges && fitting(lesserTotals, charges)) || asRead;
  }
  const change = (sum: PrintedSum, changes: Partial<PrintedSum>) =>
    sums.map(other => (other === sum ? { ...sum, ...changes } : other));

  const unnamed = ofKind('unnamed');
  const asTotal = fitting([
    ...lesserTotals,
    ...unnamed.filter(({ amount }) => amount > lines).map(sum => withTotal(sums, sum)),
  ]);
  if (asTotal || !asRead.net) return asTotal ?? asRead;
  const asPart = fitting(
    unnamed.map(sum =>
      sum.amount > MOST_ROUNDING
        ? change(sum, { kind: 'add', label: 'Charge' })
        : change(sum, { kind: 'round off' }),
    ),
  );
  if (asPart) return asPart;
  for (const sum of sums) {
    if (!asRead.agrees && sum.kind !== 'taxable' && asRead.taxable) continue;
    const tries =
      sum.kind === 'other'
        ? [change(sum, { kind: 'add' }), change(sum, { kind: 'less' })]
        : sum.others.map(amount => change(sum, { amount }));
    const found = fitting(tries);
    if (found) return found;
  }
  return asRead;
}

/** With this one as the bill's total, in place of what was taken for it. */
function withTotal(sums: PrintedSum[], total: PrintedSum): PrintedSum[] {
  return sums.map(sum => {
    if (sum === total) return { ...sum, kind: 'net' };
    return sum.kind === 'net' ? { ...sum, kind: 'unnamed' } : sum;
  });
}

interface Chosen {
  taxes: Taxes;
  extras: Balance['charges'];
}

function weigh(lines: number, sums: PrintedSum[]): Balance {
  const amounts = (kind: SumKind) => amountsOf(sums, kind);
  const net = Math.max(0, ...amounts('net'));
  const rounding = Math.abs(amounts('round off').at(-1) ?? 0);
  const others = [...amounts('unnamed'), ...amounts('net').filter(amount => amount < net)];
  const printed = [...amounts('taxable'), ...others.filter(amount => amount === lines)];
  const printedExtras = sums
    .filter(({ kind }) => kind === 'add' || kind === 'less')
    .map(({ kind, label, amount }) => ({
      label,
      kind: kind === 'less' || amount < 0 ? ('LESS' as const) : ('ADD' as const),
      amount: Math.abs(amount),
    }));
  // A discount that the lines have taken off already may be summed up below them.
  const added = printedExtras.filter(({ kind }) => kind !== 'LESS');
  const withoutDiscount = [added, []].filter(
    extras =>
      extras.length < printedExtras.length &&
      (printed.includes(lines) || isRounding(net - lines - sumOf(extras), rounding)),
  );
  const choices = taxChoices(sums).flatMap(taxes =>
    [printedExtras, ...withoutDiscount].map(extras => ({ taxes, extras })),
  );
  const restAfter = ({ taxes: { cgst, sgst, igst }, extras }: Chosen) =>
    net - cgst - sgst - igst - sumOf(extras) - lines;
  const fitting = choices.find(choice => net > 0 && isRounding(restAfter(choice), rounding));
  const restWithTax = ({ extras }: Chosen) => net - sumOf(extras) - lines;
  const withTax = fitting
    ? undefined
    : choices.find(
        choice => choice.taxes.cgst + choice.taxes.igst > 0 && isRounding(restWithTax(choice), rounding),
      );
  const none = { taxes: { cgst: 0, sgst: 0, igst: 0 }, extras: printedExtras };
  const chosen = fitting ?? withTax ?? choices[0] ?? none;
  const { taxes, extras } = chosen;
  const extra = sumOf(extras);
  const includesTax = withTax !== undefined;
  const rest = includesTax ? restWithTax(chosen) : restAfter(chosen);

  const isTaxed = extra !== 0 && printed.includes(lines + extra);
  const expected = isTaxed ? lines + extra : lines;
  const reachesNet = fitting !== undefined || includesTax;
  // A total that was rounded without saying so proves nothing to the paisa.
  const provesLines = reachesNet && (rounding > 0 || rest === 0 || printed.length === 0);
  const agrees = lines > 0 && (printed.includes(expected) || provesLines);
  const known = net > 0 ? lines + rest - (rest < 0 ? -rounding : rounding) : null;
  return {
    agrees,
    reachesNet,
    includesTax,
    wanted: agrees ? null : (printed[0] ?? known),
    // One that doesn't fit where all else does was misread.
    taxable: taxableIn(printed, lines, chosen, includesTax) ?? (reachesNet ? 0 : Math.max(0, ...printed)),
    ...taxes,
    net,
    roundOff: reachesNet ? rest : 0,
    charges: extras.map(charge => ({
      ...charge,
      kind: isTaxed && charge.kind === 'ADD' ? 'ADDG' : charge.kind,
    })),
  };
}

/** What the lines and charges make of the taxable values that are printed. */
function taxableIn(
  printed: number[],
  lines: number,
  { taxes: { cgst, sgst, igst }, extras }: Chosen,
  includesTax: boolean,
): number | undefined {
  if (includesTax) {
    const value = lines + sumOf(extras) - cgst - sgst - igst;
    return printed.find(amount => Math.abs(amount - value) <= MOST_ROUNDING);
  }
  // Some charges come before the taxes, some after: the printed value tells which.
  let values = [lines];
  for (const charge of extras.slice(0, MOST_CHARGES))
    values = [...values.map(value => value + signed(charge)), ...values];
  return values.find(value => printed.includes(value));
}

function sumOf(charges: Balance['charges']): number {
  return charges.reduce((sum, charge) => sum + signed(charge), 0);
}

function signed({ kind, amount }: Balance['charges'][number]): number {
  return kind === 'LESS' ? -amount : amount;
}

/** What the whole GST of the bill may be, by its printed sums. */
export function taxesIn(sums: PrintedSum[]): number[] {
  return taxChoices(sums).map(({ cgst, sgst, igst }) => cgst + sgst + igst);
}

/** CGST and SGST are always equal: where one was misread or overlooked, the other one tells. */
function taxChoices(sums: PrintedSum[]): Taxes[] {
  const [cgst = 0, sgst = 0, whole = 0] = (['cgst', 'sgst', 'igst'] as const).map(kind =>
    taxOf(amountsOf(sums, kind)),
  );
  const halves = [...new Set([cgst, sgst])].filter(half => half > 0);
  return halves.length
    ? halves.map(half => ({ cgst: half, sgst: half, igst: whole }))
    : [{ cgst: 0, sgst: 0, igst: whole }];
}

function amountsOf(sums: PrintedSum[], kind: SumKind): number[] {
  return sums.filter(sum => sum.kind === kind).map(({ amount }) => amount);
}

/** One amount a rate, or the same sum printed twice. */
function taxOf(amounts: number[]): number {
  const largest = Math.max(0, ...amounts);
  const rest = amounts.reduce((sum, amount) => sum + amount, 0) - largest;
  return rest === largest ? largest : largest + rest;
}

/** A printed round off must be met to the paisa, whatever its sign was read as. */
function isRounding(rest: number, printed: number): boolean {
  return printed ? Math.abs(rest) === printed : Math.abs(rest) <= MOST_ROUNDING / 2;
}
