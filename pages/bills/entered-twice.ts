import { enteredWhere, findCreditedReturn, findEnteredBill } from '@zarvo/bill-model/entered-bills';
import {
  type CreditedReturn,
  listEnteredBills,
  type SupplierPaper,
} from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import { formatDate, formatMoney } from '@zarvo/values/format';
import type { AskedDoubt } from '~/entry/use-entry-save';
import { DOUBT_ANSWER_MS } from '~/kit/form/doubts';
import { sameFields } from '~/kit/keyboard/unchanged';
import { callBooks } from '~/runtime/books/call-books';

interface Paper {
  party: Pick<BillParty, 'account_id' | 'gstin' | 'name'>;
  invoice_number: string;
  invoice_date: string;
  transaction_type?: string;
  /** What a note comes to, and the numbers of the bills that it names. */
  credited?: Pick<CreditedReturn, 'amount' | 'bills'>;
}

const PAPER_NAMES: Record<SupplierPaper, string> = {
  PIN: 'Bill',
  OPN: 'Bill',
  CNR: 'Credit note',
  DNR: 'Debit note',
};

/**
 * Doubts about a supplier's paper that the books have already, by its number or as the return that a credit note is for.
 * They are asked as it is saved: where two people enter papers, the other one may have just typed it. Of a saved paper
 * only another number, date or supplier is asked about.
 */
export async function askEnteredTwice(
  paper: SupplierPaper,
  typed: Paper,
  savedId: string,
  saved: Paper | undefined,
): Promise<AskedDoubt[]> {
  if (saved && sameFields(calledBy(typed), calledBy(saved))) return [];
  const { number, date, account, gstin, name } = calledBy(typed);
  const { data, returns = [] } = await callBooks(listEnteredBills, {
    query: { paper, account, gstin, name, transaction_type: typed.transaction_type, exclude: savedId },
    answerWithinMs: DOUBT_ANSWER_MS,
  });
  const entered = findEnteredBill(data, { number, date });
  const back = !saved && typed.credited && findCreditedReturn(returns, typed.credited);
  const found = [
    entered &&
      `${PAPER_NAMES[paper]} ${entered.number} of ${formatDate(entered.date)} ${enteredWhere(entered)}`,
    back && returnedAlready(back),
  ];
  return found.flatMap(text =>
    text ? [{ field: 'number', text: `${text} Save again if this is another one.` }] : [],
  );
}

function returnedAlready({ number, bills: [bill], amount, year }: CreditedReturn): string {
  const where = year ? ` in the books of ${year}` : '';
  return `Return ${number}${bill ? ` of ${bill}` : ''} has ${formatMoney(amount)} already${where}.`;
}

/** By which a supplier's paper is known. */
function calledBy({ party, invoice_number: number, invoice_date: date }: Paper) {
  const { account_id: account, gstin, name } = party;
  return { number, date, account, gstin, name };
}
