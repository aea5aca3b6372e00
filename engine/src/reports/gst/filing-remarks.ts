/*
 * Gathers what a shopkeeper should look into before he files a month's GSTR-1. The return comes in
 * worked out already; purchases and the states of e-invoices are read here. Each check then picks
 * documents out of these lists, by a filter in memory or, where the accounts of today matter, by
 * SQL through one shared helper. A pick becomes a text with its documents, added up per bill, and
 * an empty pick becomes an empty text, which is dropped at the end. The order of the checks is the
 * order in which the user reads them.
 */
import type { FilingRemark } from '@zarvo/native-contract/books/reports/gst/gstr-1';
import { type BooksDatabase, tuples, values } from '@zarvo/service/database';
import { isPortalNumber } from '@zarvo/values/document-number';
import { counted } from '@zarvo/values/format';
import { isPossibleGstin, isRegistered } from '@zarvo/values/gstin';
import { IRN_STATUS } from '../../documents/portal-status';
import { paise, rupees } from '../../figures/amounts';
import { gstLines } from '../../figures/gst-lines';
import { registeredParty } from '../../figures/registered';
import { yearBounds } from '../../figures/year-bounds';
import { fromNextYear } from '../../other-books/last-year';
import { groupRows } from './group-rows';
import { type Gstr1, listed } from './gstr-1';
import { type ReturnDocument, returnDocuments, sumOf } from './return-documents';

/** Above it the tax office wants longer HSN codes. */
const LARGE_TURNOVER = paise(5_00_00_000);

/** What the user has to know who files this return: nothing of it can keep the file from him. */
export function filingRemarks(database: BooksDatabase, gstr1: Gstr1): FilingRemark[] {
  const { gstin: own, period, documents, summed, leftOut, untold } = gstr1;
  const bought = returnDocuments(database, { period, direction: 'input', purchaseDate: 'posting' });
  // An invoice without a row in irn_details gives undefined below, so it counts neither as active
  // nor as cancelled.
  const einvoices = new Map(
    tuples<[invoice: string, status: string]>(database, `SELECT invoice, ${IRN_STATUS} FROM irn_details irn`),
  );
  const isAtPortal = ({ invoice_id }: ReturnDocument) => einvoices.get(invoice_id) === 'active';
  const hasNumber = ({ invoice_number }: ReturnDocument) => isPortalNumber(invoice_number);
  // Keeps documents with an impossible GSTIN, or with the shop's own, out of the comparison with
  // the accounts. Among the sales they have remarks of their own and would otherwise be told
  // twice.
  const isUsable = ({ gstin }: ReturnDocument) => isPossibleGstin(gstin) && gstin !== own;
  // Found once and split in two below, since the way out differs: a bill with an active e-invoice
  // has to be taken back by a credit note, while another one is just saved again.
  const renumbered = renumberedSince(database, documents.filter(isUsable));
  const remarks = [
    {
      text: isPossibleGstin(own)
        ? ''
        : `The file is of the shop's own GSTIN, ${own}, which cannot exist: its last character does not fit the others. Correct it in Company Details (8 A).`,
      documents: [],
    },
    about(
      leftOut.filter(document => !hasNumber(document)),
      'Not in the file, since the GST portal refuses their numbers: it takes at most 16 letters, digits, "-" and "/". Enter each on the portal under a number that fits.',
    ),
    about(
      leftOut.filter(hasNumber),
      'Not in the file, since an earlier document of this year bears the same number, and the GST portal takes it only once. Enter each on the portal under a number of its own, and give books that number alike different series (8 C). An other sale can be deleted and entered anew with another number.',
    ),
    about(
      documents.filter(({ gstin }) => gstin && !isPossibleGstin(gstin)),
      'In the file with a GSTIN that cannot exist: a character of it is wrong or missing. Ask the party for the right one and correct its account; then choose that again on each of these, and save.',
    ),
    about(
      documents.filter(({ gstin }) => gstin === own),
      'In the file as bills to the shop itself: they have its own GSTIN, and the GST portal takes no seller as his own buyer. Correct the party of each, and save.',
    ),
    about(
      renumbered.filter(document => !isAtPortal(document)),
      'In the file with another GSTIN than the account has now, so that somebody else may get the credit. Where the account is right, choose it again on each of these, and save.',
    ),
    about(
      renumbered.filter(isAtPortal),
      'In the file, as in their e-invoices, with another GSTIN than the account has now, so that somebody else may get the credit. Where the account is right, take each of these back by a credit note, and enter it anew.',
    ),
    about(
      bought.filter(({ gstin }) => gstin && !isPossibleGstin(gstin)),
      "Purchases with a GSTIN that cannot exist: a character of it is wrong or missing, and the tax office has them under the supplier's own. Ask the supplier for it and correct his account; then choose that again on each of these, and save.",
    ),
    about(
      renumberedSince(database, bought.filter(isUsable)),
      "Purchases with another GSTIN than the supplier's account has now: the tax office has them under his own. Where the account is right, choose it again on each of these, and save.",
    ),
    about(
      registeredSince(database, [...documents, ...summed]),
      'In the file among the sales to buyers without a GSTIN, who get no credit for them, though their accounts have one by now. Where a buyer had his on that day, choose him again on the bill, and save.',
    ),
    about(
      registeredSince(database, bought),
      "Purchases without a GSTIN, and so without input tax unless that was typed. Their suppliers' accounts have one by now: where a supplier had his on that day, choose him again on the bill, and save.",
    ),
    about(
      registeredNextYear(database, [...documents, ...summed, ...bought]),
      'The accounts of these have another GSTIN in the books of the next year. Where that held on the day of the bill, type it into the account here, too; then choose it again on each of these, and save.',
    ),
    about(
      [...documents, ...summed].filter(({ invoice_id }) => einvoices.get(invoice_id) === 'cancelled'),
      'In the file though their e-invoices are cancelled. Delete each that was entered anew, or it counts twice.',
    ),
    ...untold.map(({ from, to, total }) => ({
      text: `The table of issued documents lacks ${from === to ? from : `${from} to ${to}`} (${counted(total, 'document')}): the GST portal refuses these numbers.`,
      documents: [],
    })),
    { text: shortCodes(database, gstr1), documents: [] },
  ];
  // Checks that found nothing have left an empty text, so a return without a finding gives an
  // empty list.
  return remarks.filter(({ text }) => text !== '');
}

/** The address of a document's party that it was billed at, as the account has it now. */
const REGISTERED_HOME = `
  SELECT 1 FROM accounts_addresses home
  WHERE home.account = party.account_id AND home.id = coalesce(party.address_id, home.id)
    AND ${registeredParty('home.gstin')}`;

/** The documents without a GSTIN of parties that have one now. */
function registeredSince(
  database: BooksDatabase,
  documents: readonly ReturnDocument[],
): readonly ReturnDocument[] {
  // The list is narrowed in memory first, then the SQL asks the same of the party on the bill and
  // wants a registered address in its account. A party without an address_id is matched with any
  // address of the account.
  const unregistered = documents.filter(({ gstin }) => !isRegistered(gstin));
  return ofParties(
    database,
    unregistered,
    `${registeredParty('party.gstin', false)} AND EXISTS (${REGISTERED_HOME})`,
  );
}

/** The documents with a GSTIN that was corrected in the account since. */
function renumberedSince(
  database: BooksDatabase,
  documents: readonly ReturnDocument[],
): readonly ReturnDocument[] {
  // Two conditions, since an account may have several addresses. With GSTINs A and B there and no
  // address_id on the bill, a bill with B is left alone and one with C is found. An account
  // without any GSTIN finds nothing.
  return ofParties(
    database,
    documents,
    `EXISTS (${REGISTERED_HOME}) AND NOT EXISTS (${REGISTERED_HOME} AND home.gstin = party.gstin)`,
  );
}

/**
 * Addresses without a GSTIN are missing from the result, so that looking one up gives undefined,
 * which differs from whatever the next year has.
 */
const GSTINS = "SELECT id, gstin FROM accounts_addresses WHERE gstin <> ''";

/** March is filed in April, when parties bring their GSTINs to the new year's books. */
function registeredNextYear(
  database: BooksDatabase,
  documents: readonly ReturnDocument[],
): readonly ReturnDocument[] {
  // Nothing from the next year means nothing to compare, and the queries below are spared.
  const later = fromNextYear(database, books => tuples<[address: string, gstin: string]>(books, GSTINS));
  if (!later.length) return [];
  const own = new Map(tuples<[address: string, gstin: string]>(database, GSTINS));
  // Takes just the addresses whose GSTIN differs between the two books; the same address must have
  // the same id in both. Say this year has A and the next has B: a bill with A is found, one with
  // B is not.
  return ofParties(
    database,
    documents,
    `EXISTS (SELECT 1 FROM json_each(?) later JOIN accounts_addresses home ON home.id = later.key
       WHERE home.account = party.account_id AND home.id = coalesce(party.address_id, home.id)
         AND later.value <> party.gstin)`,
    JSON.stringify(Object.fromEntries(later.filter(([address, gstin]) => own.get(address) !== gstin))),
  );
}

/** `condition`: SQL over `party`, as the document has it, with a place for each of the `asked` values. */
function ofParties(
  database: BooksDatabase,
  documents: readonly ReturnDocument[],
  condition: string,
  ...asked: readonly string[]
): readonly ReturnDocument[] {
  // The ids travel as one JSON array, so the statement needs a single place for them however many
  // there are. That place comes first in the text, so the `asked` values must follow in the order
  // of the places in `condition`.
  const found = new Set(
    values<string>(
      database,
      `SELECT bill.id FROM invoice_master bill JOIN invoice_party_details party ON party.id = bill.party
       WHERE bill.id IN (SELECT value FROM json_each(?)) AND ${condition}`,
      JSON.stringify(documents.map(({ invoice_id }) => invoice_id)),
      ...asked,
    ),
  );
  // A bill has a row for each of its rates, all with the same id. All of them stay, in their
  // order, as the sums per bill need them.
  return documents.filter(({ invoice_id }) => found.has(invoice_id));
}

function about(rates: readonly ReturnDocument[], text: string): FilingRemark {
  const documents = groupRows(rates, ({ invoice_id }) => invoice_id).map(group => {
    // The first row speaks for the whole bill: `value` is the bill's total, repeated on each rate,
    // and must not be added up. Taxable value and taxes are per rate and are.
    const [{ invoice_id, invoice_number, date, party, gstin, sign, value }] = group;
    const tax = sumOf(group, 'cgst') + sumOf(group, 'sgst') + sumOf(group, 'igst');
    // Multiplied by the sign as in the file itself: where the rows of a credit note hold -100 and
    // -10 rupees, the user reads 110.
    return {
      ...{ invoice_id, date, party, gstin, number: invoice_number },
      value: rupees(sign * value),
      taxable: rupees(sign * sumOf(group, 'taxable')),
      tax: rupees(sign * tax),
    };
  });
  return { text: documents.length ? text : '', documents };
}

/** Last year's turnover decides, which these books don't know; this year's tells as much. */
function shortCodes(database: BooksDatabase, { hsn }: Gstr1): string {
  // Several rows of the summary can share a code, such as one for each rate, so each code is told
  // once.
  const codes = [...new Set(hsn.map(row => row.hsn))].filter(code => code.length === 4);
  if (!codes.length) return '';
  // Sums the sales of the whole year of these books, not of the month filed. As bills are added
  // the sum grows, so the same month may get this remark later on.
  const [year] = gstLines<{ taxable: number | null }>(
    database,
    { period: yearBounds(database), direction: 'output', purchaseDate: 'posting' },
    'sum(sign * charged_taxable) AS taxable',
  );
  // A year without sales sums to null, which counts as 0. Exactly 5 crore is still within the
  // limit.
  if ((year?.taxable ?? 0) <= LARGE_TURNOVER) return '';
  return `This year's sales are above ₹5 crore. A shop of that size needs HSN codes of 6 digits, and these have 4: ${listed(codes)}.`;
}
