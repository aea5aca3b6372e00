import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import {
  QUICK_BILL_HEADER_KEYS,
  type QuickBillField,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { useState } from 'react';
import { HeaderText } from '~/entry/header-text';
import { useOtherDay } from '~/entry/old-date';
import { GstinField } from '~/entry/particulars';
import { Lookup } from '~/kit/choose/lookup';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { ACCOUNTS_ADDED_IN } from '~/masters/account-lookup';
import { accountsQuery } from '~/masters/account-queries';
import { useFreshLookups } from '~/masters/fresh-lookups';
import { PlaceLookup } from '~/masters/place-lookup';
import { useBillAccounts } from '../bill-accounts';
import { PARTY_LOOKUP_COLUMNS, partyFromAccount, partyOptionValue, withGstinState } from '../bill-party';
import { bookLabel, type QuickBillBook } from '../quick-bill-books';
import { blankParty, type QuickBill, type TypedQuickBill } from './quick-bill';
import styles from './screen.module.css';

const LOOKUP_WIDTH = 560;
const CUSTOMER_COLUMNS = PARTY_LOOKUP_COLUMNS.filter(({ key }) => key !== 'gstin');
const PAYMENTS = [
  { value: 'cash', label: 'Cash' },
  { value: 'credit', label: 'Credit' },
] as const;
const LOOKUPS = [accountsQuery.queryKey];

interface HeaderFieldsProps {
  bill: QuickBill;
  books: readonly QuickBillBook[];
  companyState: string;
  visible: ReadonlySet<QuickBillField>;
  onChange: (patch: Partial<TypedQuickBill>) => void;
  onPayment: (payment: TypedQuickBill['payment']) => void;
}

/**
 * The fields for whom the bill is for, and when and where it is written; only those that the set-up shows or the bill
 * needs.
 */
export function HeaderFields(props: HeaderFieldsProps) {
  const { bill, books, companyState, visible, onChange, onPayment } = props;
  const { party, payment, date, book } = bill;
  const otherDay = useOtherDay(date);
  const isSaved = party.account_id !== '';
  const patch = (change: Partial<BillParty>) => onChange({ party: { ...party, ...withGstinState(change) } });
  // The book's field stays while it is typed into: the first letter of a name may have chosen a book already, and the
  // others are meant for this field, too.
  const [isChoosingBook, setChoosingBook] = useState(false);
  const showsBook = visible.has('book') || isChoosingBook;
  if (!showsBook && !QUICK_BILL_HEADER_KEYS.some(key => visible.has(key))) return null;
  return (
    <section aria-label="Bill details" className={styles.header}>
      {visible.has('party') && <CustomerField {...{ bill, companyState, onChange }} />}
      {visible.has('phone') && (
        <HeaderText
          form="phone"
          id="quick-mobile"
          label="Mobile"
          width="11rem"
          maxLength={15}
          disabled={isSaved}
          value={party.phone}
          onText={phone => patch({ phone })}
        />
      )}
      {visible.has('place') && (
        <Field label="Place" htmlFor="quick-place" width="14rem">
          <PlaceLookup
            id="quick-place"
            value={party.place}
            disabled={isSaved}
            onChange={place => patch({ place })}
          />
        </Field>
      )}
      {visible.has('gstin') && (
        <GstinField
          id="quick-gstin"
          disabled={isSaved}
          value={party.gstin}
          // There is no field for the state. A customer without a GSTIN stands at the counter, and has the company's.
          onText={gstin => patch({ gstin, state_code: companyState })}
        />
      )}
      {visible.has('payment') && (
        <SelectField
          label="Payment"
          fieldWidth="10rem"
          options={PAYMENTS}
          value={payment}
          onValueChange={onPayment}
        />
      )}
      {visible.has('date') && (
        <Field label="Date" htmlFor="quick-date" name="book_date" width="9.5rem" note={otherDay}>
          <DateInput
            required
            when="past"
            value={date}
            onChange={({ target }) => onChange({ date: target.value })}
          />
        </Field>
      )}
      {showsBook && (
        <SelectField
          id="quick-type"
          label="Book"
          fieldWidth="16rem"
          required
          options={[
            ...(book ? [] : [{ value: '', label: 'Choose' }]),
            ...books.map(one => ({ value: one.id, label: bookLabel(one) })),
          ]}
          value={book?.id ?? ''}
          onValueChange={next => {
            setChoosingBook(true);
            onChange({ book: next });
          }}
          onBlur={() => setChoosingBook(false)}
        />
      )}
    </section>
  );
}

function CustomerField({
  bill,
  companyState,
  onChange,
}: Omit<HeaderFieldsProps, 'books' | 'visible' | 'onPayment'>) {
  const { party, payment } = bill;
  const { accounts, accountTypes, parties } = useBillAccounts('SIN');
  const refresh = useFreshLookups(LOOKUPS);
  const typeName = (name: string) =>
    onChange({ party: { ...(party.account_id ? blankParty(companyState) : party), name } });
  const kind =
    payment === 'credit'
      ? { mustChoose: true, placeholder: 'Type a saved account name' }
      : { onFreeText: typeName, listOnRequest: 'Saved accounts', placeholder: 'Cash, or a name' };
  return (
    <Field label="Customer" htmlFor="quick-party" width="24rem">
      <Lookup
        {...kind}
        aria-label="Customer"
        className={styles.customer}
        options={parties}
        columns={CUSTOMER_COLUMNS}
        addedIn={ACCOUNTS_ADDED_IN}
        panelWidth={LOOKUP_WIDTH}
        loading={accounts.isPending || accountTypes.isPending}
        value={partyOptionValue(party.account_id, party.address_id)}
        label={party.name}
        onSelect={({ account, address }) => onChange({ party: partyFromAccount(account, address) })}
        onClear={() => onChange({ party: blankParty(companyState), cashParty: undefined })}
        onRefresh={refresh}
      />
    </Field>
  );
}
