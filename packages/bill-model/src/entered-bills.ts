import type { CreditedReturn, EnteredBill } from '@zarvo/native-contract/books/bills/bill-lookups';
import { financialYearOf } from '@zarvo/values/months';
import { toPaise } from '@zarvo/values/rounding';

/**
 * The paper of the same supplier that has this number already. He begins anew each April, so that only bills of one year
 * are compared; a bill whose date isn't known may be any of these books.
 */
export function findEnteredBill(
  entered: readonly EnteredBill[],
  { number, date }: EnteredBill,
): EnteredBill | undefined {
  const wanted = plainNumber(number);
  if (!/\d/.test(wanted)) return undefined;
  return entered.find(
    bill =>
      plainNumber(bill.number) === wanted &&
      (date ? financialYearOf(bill.date).start === financialYearOf(date).start : !bill.year),
  );
}

/** The return that a supplier's credit note is about, as far as its amount tells, which he may have rounded. */
export function findCreditedReturn(
  returns: readonly CreditedReturn[],
  { amount, bills }: Pick<CreditedReturn, 'amount' | 'bills'>,
): CreditedReturn | undefined {
  const named = bills.map(plainNumber).filter(Boolean);
  return returns.find(
    back =>
      Math.abs(toPaise(back.amount) - toPaise(amount)) < 100 &&
      (!named.length || !back.bills.length || back.bills.some(bill => named.includes(plainNumber(bill)))),
  );
}

/** Ends a sentence on a paper that is there already. */
export function enteredWhere({ year }: EnteredBill): string {
  return `from this supplier is already entered${year ? ` in the books of ${year}` : ''}.`;
}

/** As different people type it from the same paper; between two figures alone a sign has a meaning. */
function plainNumber(number: string): string {
  return number
    .replace(/\s/g, '')
    .replaceAll('/', '-')
    .replace(/(?<=\p{L})[^\p{L}\d]+(?=\d)|(?<=\d)[^\p{L}\d]+(?=\p{L})/gu, '')
    .toUpperCase();
}
