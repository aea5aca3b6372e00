import {
  isBankVoucher,
  type VoucherKind,
  voucherCodeOfKind,
  voucherKindOfCode,
} from '@zarvo/bill-model/voucher';
import { typeFromBook } from '@zarvo/bill-model/voucher-entry';
import type { AccountingVoucherBody, DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { AccountOption } from '~/masters/account-lookup';
import type { VoucherBook } from '../voucher-types-query';

export interface BooksOfVoucher {
  edit: boolean;
  /** The voucher books; undefined as long as they are loading. */
  types: readonly VoucherBook[] | undefined;
  series: readonly DocumentSeries[] | undefined;
  accounts: readonly AccountOption[] | undefined;
}

/** The voucher books, series and cash or bank accounts that a voucher can choose from. */
export function voucherBooks({ types = [], series = [], accounts = [] }: BooksOfVoucher, choice: BookChoice) {
  const { transaction_type: code, transaction_type_id, document_series, cash_bank_account } = choice;
  // A note is numbered by the books of journals.
  const kind = voucherKindOfCode(code);
  const typeOptions = types.filter(type =>
    type.voucher_types.some(listed => voucherKindOfCode(listed) === kind),
  );
  const type = types.find(({ id }) => id === transaction_type_id);
  const seriesOptions = series.filter(
    one => transaction_type_id !== '' && one.accounting_transaction_type === transaction_type_id,
  );
  const accountTypes = type ? moneyTypes(type, isBankVoucher(code)) : [];
  const offered = accountTypes.length
    ? accountTypes.flatMap(wanted => accounts.filter(({ typeId }) => typeId === wanted))
    : accounts;
  const chosen = accounts.find(({ value }) => value === cash_bank_account);
  return {
    typeOptions,
    type,
    seriesOptions,
    book: series.find(({ id }) => id === document_series),
    /** Whether the book says which accounts its money moves through. */
    namesAccounts: accountTypes.length > 0,
    moneyAccounts: chosen && !offered.includes(chosen) ? [chosen, ...offered] : offered,
  };
}

function moneyTypes({ bank_account_types, cash_account_type }: VoucherBook, isBank: boolean) {
  if (isBank) return bank_account_types;
  return cash_account_type ? [cash_account_type] : [];
}

export type BookChoice = Pick<
  AccountingVoucherBody,
  'transaction_type' | 'transaction_type_id' | 'payment_mode' | 'document_series' | 'cash_bank_account'
>;

/** Chooses what there is only one of, and drops a series that the book doesn't have. */
export function obviousChoices(
  choice: BookChoice,
  kind: VoucherKind,
  given: BooksOfVoucher,
  kept: BookChoice | undefined,
): BookChoice {
  const filled = { ...choice };
  if (!filled.transaction_type_id) {
    const { typeOptions } = voucherBooks(given, filled);
    const listing = typeOptions.filter(type => type.voucher_types.includes(voucherCodeOfKind(kind)));
    const book = onlyOne(listing) ?? onlyOne(typeOptions);
    if (book) Object.assign(filled, typeFromBook(book, filled.payment_mode));
  }
  const isKept =
    kept?.transaction_type_id === filled.transaction_type_id &&
    kept.document_series === filled.document_series;
  if (given.series && filled.transaction_type_id && !isKept) {
    const { seriesOptions } = voucherBooks(given, filled);
    const isOffered = seriesOptions.some(({ id }) => id === filled.document_series);
    if (!isOffered) filled.document_series = onlyOne(seriesOptions)?.id ?? '';
  }
  if (filled.transaction_type !== 'JV' && !filled.cash_bank_account) {
    const { namesAccounts, moneyAccounts } = voucherBooks(given, filled);
    const usual = moneyAccounts.filter(({ typeId }) => typeId === moneyAccounts[0]?.typeId);
    if (namesAccounts) filled.cash_bank_account = onlyOne(usual)?.value ?? '';
  }
  return filled;
}

function onlyOne<Option>([first, second]: readonly Option[]): Option | undefined {
  return second === undefined ? first : undefined;
}
