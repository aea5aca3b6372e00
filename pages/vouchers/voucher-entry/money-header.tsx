/*
 * Draws the fields above the rows of a receipt, payment or journal: type, mode, date, series,
 * money account and recorded purpose. All values come from the header state, and each change goes
 * back through its sheet. Because the header takes no rows, the memo can leave it alone while rows
 * are typed. Journals skip the mode and the money account.
 */
import { ADJUSTMENT_LABELS } from '@zarvo/bill-model/voucher-summary';
import { memo } from 'react';
import { BalanceFact, HeaderNote } from '~/entry/header-band';
import { PHONE_FIELD_GRID } from '~/entry/header-fields';
import { useOtherDay } from '~/entry/old-date';
import { Lookup } from '~/kit/choose/lookup';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { classNames } from '~/kit/theme/class-names';
import { ACCOUNTS_ADDED_IN, accountLookupColumns } from '~/masters/account-lookup';
import { BookField, SeriesField } from './book-fields';
import styles from './money-header.module.css';
import { missingChoice } from './use-first-choice';
import type { VoucherHeaderState } from './use-voucher';

/**
 * The values are compared with the voucher's `payment_mode` as they stand, so they must keep this
 * spelling.
 */
const MODES = [
  { value: 'Cash', label: 'Cash' },
  { value: 'Bank', label: 'Bank' },
] as const;
const MONEY_PANEL_PX = 620;

/** The header of receipts, payments and journals. It isn't drawn again while rows are typed. */
export const MoneyHeader = memo(function MoneyHeader({ entry }: { entry: VoucherHeaderState }) {
  const { edit, voucher, kind, sheet, type } = entry;
  // Any mode other than Bank, an empty one included, is shown as Cash; the money account below
  // words its label by the same rule.
  const { payment_mode: mode } = voucher;
  // The remark about the date is shown for new vouchers only; an edit passes an empty note.
  const otherDay = useOtherDay(voucher.transaction_date);
  return (
    <section aria-label="Voucher details" className={classNames(PHONE_FIELD_GRID, styles.fields)}>
      <BookField entry={entry} label="Type" width="17rem" />
      {kind !== 'journal' && (
        <SelectField
          id="payment_mode"
          label="Mode"
          fieldWidth="8rem"
          options={MODES}
          value={mode === 'Bank' ? 'Bank' : 'Cash'}
          onValueChange={next => sheet.setMode(type, next)}
        />
      )}
      <Field
        label="Date"
        htmlFor="transactionDate"
        name="book_date"
        width="10.5rem"
        note={edit ? '' : otherDay}
      >
        <DateInput
          required
          when="past"
          value={voucher.transaction_date}
          onChange={({ target }) => sheet.patch({ transaction_date: target.value })}
        />
      </Field>
      <SeriesField entry={entry} width="9rem" />
      {kind !== 'journal' && <MoneyAccount entry={entry} />}
      <Purpose entry={entry} />
    </section>
  );
});

/**
 * Mounted for receipts and payments only, so the wording has just two cases: a payment pays from
 * the account, anything else receives into it.
 */
function MoneyAccount({ entry }: { entry: VoucherHeaderState }) {
  const { voucher, kind, sheet, accountsById } = entry;
  // One word decides the field's label and its placeholder, so both change together when the mode
  // does.
  const word = voucher.payment_mode === 'Bank' ? 'bank' : 'cash';
  const { cash_bank_account: account } = voucher;
  // Undefined while no account is chosen or the map doesn't hold it. The field then shows the bare
  // id, and the balance gets null instead of a figure of 0.
  const chosen = accountsById.get(account);
  return (
    <>
      <Field label={word === 'bank' ? 'Bank a/c' : 'Cash a/c'} htmlFor="hoaAccount" width="21rem">
        <Lookup
          data-autofocus={missingChoice(entry) === 'account' ? '' : undefined}
          aria-label={kind === 'payment' ? 'Pay from account' : 'Receive into account'}
          required
          mustChoose
          placeholder={`Type the ${word} account (F2 lists all)`}
          options={entry.moneyAccounts}
          columns={accountLookupColumns}
          addedIn={ACCOUNTS_ADDED_IN}
          panelWidth={MONEY_PANEL_PX}
          loading={entry.accountsLoading}
          value={account}
          label={chosen?.label ?? account}
          onSelect={({ value }) => sheet.patch({ cash_bank_account: value })}
          onClear={() => sheet.patch({ cash_bank_account: '' })}
          onRefresh={entry.refreshLookups}
        />
      </Field>
      {/* Also before there is an account: with larger text it has a row of its own, and the rows below must not jump. */}
      <BalanceFact amount={chosen?.balance ?? null} />
    </>
  );
}

/** What the books recorded with the voucher, and this screen doesn't change. */
function Purpose({ entry: { voucher } }: { entry: VoucherHeaderState }) {
  // Either part may stand alone. A purpose without a label in the table is shown by its raw code,
  // and with neither part nothing is drawn.
  const { adjustment_type: type, external_reference: reference } = voucher;
  if (!type && !reference) return null;
  return (
    <HeaderNote>
      {type && `Recorded purpose: ${ADJUSTMENT_LABELS[type] ?? type}. `}
      {reference && `Other document no. ${reference}.`}
    </HeaderNote>
  );
}
