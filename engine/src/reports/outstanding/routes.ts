/*
 * Ties the contracts of the outstanding reports to the functions that compute them, as one list of
 * read routes. Each handler takes the database from the context and hands the query on as the
 * report's choice. Where a report covers a period, askedPeriod first works it out from the same
 * query. Most answers hold their list under data.rows, but the shape follows the contract, so it
 * differs between routes.
 */
import { getBillAgeing } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import { getBookDebits } from '@zarvo/native-contract/books/reports/outstanding/book-debits';
import { getCashDiscount } from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import { getCategoryOutstanding } from '@zarvo/native-contract/books/reports/outstanding/category-outstanding';
import { getCreditorsDebtors } from '@zarvo/native-contract/books/reports/outstanding/creditors-debtors';
import { getGroupOutstanding } from '@zarvo/native-contract/books/reports/outstanding/group-outstanding';
import {
  getOutstandingDetail,
  getOutstandingMonths,
} from '@zarvo/native-contract/books/reports/outstanding/outstanding-detail';
import { getPartyOutstanding } from '@zarvo/native-contract/books/reports/outstanding/party-outstanding';
import { getPurchaseDueDates } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { getRepresentativeOutstanding } from '@zarvo/native-contract/books/reports/outstanding/representative-outstanding';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../../area';
import { askedPeriod } from '../../figures/year-bounds';
import { billAgeing } from './bill-ageing';
import { bookDebits } from './book-debits';
import { cashDiscount } from './cash-discount';
import { categoryOutstanding } from './category-outstanding';
import { creditorsDebtors } from './creditors-debtors';
import { groupOutstanding } from './group-outstanding';
import { outstandingDetail, outstandingMonths } from './outstanding-detail';
import { partyOutstanding } from './party-outstanding';
import { purchaseDueDates } from './purchase-due-dates';
import { representativeOutstanding } from './representative-outstanding';

/**
 * Party outstanding and creditors and debtors put their result straight into data, and billAgeing
 * returns the whole answer itself, so wrapping these in rows would change what callers receive.
 * Book debits takes an end date in place of a period.
 */
export const reads: Route<ReadContext>[] = [
  route(getPartyOutstanding, ({ context, query }) => ({
    data: partyOutstanding(context.database, askedPeriod(query), query),
  })),
  route(getCreditorsDebtors, ({ context, query }) => ({ data: creditorsDebtors(context.database, query) })),
  route(getRepresentativeOutstanding, ({ context, query }) => ({
    data: { rows: representativeOutstanding(context.database, askedPeriod(query), query) },
  })),
  route(getCategoryOutstanding, ({ context, query }) => ({
    data: { rows: categoryOutstanding(context.database, askedPeriod(query), query) },
  })),
  route(getOutstandingDetail, ({ context, query }) => ({
    data: { rows: outstandingDetail(context.database, askedPeriod(query), query) },
  })),
  route(getOutstandingMonths, ({ context, query }) => ({
    data: { rows: outstandingMonths(context.database, askedPeriod(query), query) },
  })),
  route(getGroupOutstanding, ({ context, query }) => ({
    data: { rows: groupOutstanding(context.database, askedPeriod(query), query) },
  })),
  route(getBookDebits, ({ context, query }) => ({
    data: { rows: bookDebits(context.database, query.end_date, query) },
  })),
  route(getBillAgeing, ({ context, query }) => billAgeing(context.database, query)),
  route(getCashDiscount, ({ context, query: { accounts, ...query } }) => {
    // The query holds a list of accounts, but the report takes a single one: the first is used and
    // further ones are ignored. An empty list gives an empty text, so the report gets a string in
    // either case. The list is taken out of the query beforehand and does not travel on with the
    // rest.
    const [account = ''] = accounts;
    return { data: { rows: cashDiscount(context.database, askedPeriod(query), { ...query, account }) } };
  }),
  route(getPurchaseDueDates, ({ context, query: { accounts, ...query } }) => {
    // Taken from the list as for the cash discount. It matters to the detail view only, where
    // asking for two accounts lists the bills of the first; the due-date view never reads it.
    const [account = ''] = accounts;
    return { data: { rows: purchaseDueDates(context.database, askedPeriod(query), { ...query, account }) } };
  }),
];
