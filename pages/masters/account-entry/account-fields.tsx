/*
 * Draws the rows of an account, new or saved, for a form that holds the values. Each field sends a
 * patch with its own key through `onChange`, and the parent merges it. The types and groups to
 * choose from are loaded here, and the chosen type is looked up by its id to get the name that
 * decides on the business row. Errors of these two queries show in their own fields, so the other
 * rows can be used meanwhile.
 */
import { useQuery } from '@tanstack/react-query';
import { Link } from '@tanstack/react-router';
import type { AccountFields } from '@zarvo/native-contract/books/accounts/accounts';
import { formatDate } from '@zarvo/values/format';
import { builtLedgerName, normalizePlace } from '@zarvo/values/ledger-name';
import { type ReactNode, useState } from 'react';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { doubtProps } from '~/kit/form/doubts';
import { FieldSection } from '~/kit/form/entry-form';
import { errorMessage } from '~/runtime/books/api-error';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { isBusinessType, NEEDED_WITH_GSTIN } from '../account-addresses';
import { accountGroupsQuery, accountTypesQuery } from '../account-queries';
import { accountTypeOptions, statementLabels } from '../account-rules';
import { PlaceLookup } from '../place-lookup';
import { titleCasePlace } from '../places';
import { ReferenceOptionInput } from '../reference-option-input';
import { OpeningBalanceField } from './opening-balance-field';

interface AccountFormFieldsProps {
  account: AccountFields;
  /** The id of a saved account; absent for a new one. */
  accountId?: string;
  /**
   * The patch holds only what changed, so the parent has to keep the remaining fields.
   */
  onChange: (patch: Partial<AccountFields>) => void;
  /** An address of the account has a GSTIN, which is given to a business name. */
  registered: boolean;
  /** What is doubtful about the phone that is typed. */
  phoneDoubt?: string;
  /** Further rows under these fields. */
  children?: ReactNode;
}

/**
 * The opening balance is an amount with a side, and both are left to `OpeningBalanceField`.
 */
type TextKey = Exclude<keyof AccountFields, 'opening_balance' | 'opening_balance_type'>;

export function AccountFormFields(props: AccountFormFieldsProps) {
  const { account, accountId = '', onChange, registered, phoneDoubt = '', children } = props;
  const { data: company } = useCompanyInfo();
  const types = useQuery(accountTypesQuery);
  const groups = useQuery(accountGroupsQuery);
  // Remembers from the first render whether there was a business name. The row then stays while a
  // saved name is being emptied, which `account.trade_name` alone wouldn't do.
  const [openedWithBusiness] = useState(account.trade_name !== '');

  // Empty while the types load, when loading fails, or when the account's type isn't among them.
  const typeName = types.data?.find(({ id }) => id === account.account_type)?.name ?? '';
  // One reason is enough to show the business name. An empty type name isn't a business here,
  // whereas the address rows show everything for it. So the row can appear late, once the types
  // have come. A farmer whose address has a GSTIN gets the row through `registered`, and must then
  // fill it in.
  const hasBusiness =
    isBusinessType(typeName) || openedWithBusiness || account.trade_name !== '' || registered;
  // The name of a field is its key in the account, and the patch uses the same key. Rows that need
  // more add their props around this spread.
  const text = (field: TextKey) => ({
    name: field,
    value: account[field],
    onChange: ({ target }: { target: { value: string } }) => onChange({ [field]: target.value }),
  });
  // The later `onChange` replaces the one from `text`, so the parent gets "guntur" as "GUNTUR".
  // The value shown is the parent's, so the capitals appear in the field as well.
  const capitals = (field: TextKey) => ({
    ...text(field),
    onChange: ({ target }: { target: { value: string } }) =>
      onChange({ [field]: target.value.toUpperCase() }),
  });

  // The built ledger name and the area are only placeholders: while these fields are empty, the
  // account holds '' for them and the placeholder follows the title, name and city. The account
  // type passes its present value to `accountTypeOptions` along with the loaded types. The group
  // brings its own label, so a saved group can be named even if it is missing from the list.
  // Further rows from the parent come last.
  return (
    <FieldSection title="Account">
      <TextField label="Account name" required data-autofocus="" {...text('legal_name')} />
      <Field label="City / town" name="city">
        <PlaceLookup value={account.city} toText={titleCasePlace} onChange={city => onChange({ city })} />
      </Field>
      <Field label="Account type" name="account_type">
        <SearchableSelect
          required
          options={accountTypeOptions(types.data ?? [], account.account_type)}
          value={account.account_type}
          onValueChange={account_type => onChange({ account_type })}
          placeholder="Select account type"
          searchPlaceholder="Search account types"
          loading={types.isPending}
          error={types.error && errorMessage(types.error)}
        />
      </Field>
      <OpeningBalanceField
        account={account}
        accountId={accountId}
        typeName={typeName}
        yearStart={formatDate(company?.fyStartDate)}
        onChange={onChange}
      />
      <Field label="Title" name="salutation">
        <ReferenceOptionInput
          kind="salutation"
          maxLength={40}
          value={account.salutation}
          onValueChange={salutation => onChange({ salutation })}
        />
      </Field>
      {hasBusiness && (
        <TextField label="Business name" {...(registered && NEEDED_WITH_GSTIN)} {...text('trade_name')} />
      )}
      <TextField
        label="Ledger name"
        maxLength={120}
        placeholder={builtLedgerName(account)}
        help="The name bills, the ledger and every list show: the title, the name and the city, built as they are typed. Type another form here to keep it; clear it to build it again. Two accounts cannot have the same ledger name."
        {...text('display_name')}
      />
      <TextField
        label="Area"
        maxLength={60}
        placeholder={normalizePlace(account.city)}
        {...capitals('area')}
      />
      <TextField label="Phone" type="tel" {...doubtProps(phoneDoubt)} {...text('phone')} />
      <Field
        label="Account group"
        name="account_group"
        help={
          <>
            <p>
              Groups arrange accounts in financial statements. A saved group stays selected even if its setup
              is no longer listed.
            </p>
            <Link to="/accounts" search={{ view: 'groups' }}>
              Manage account groups
            </Link>
          </>
        }
      >
        <SearchableSelect
          options={(groups.data ?? []).map(({ name }) => ({ value: name, label: name }))}
          value={account.account_group}
          valueLabel={account.account_group}
          onValueChange={account_group => onChange({ account_group })}
          placeholder="No group"
          searchPlaceholder="Search account groups"
          allowClear
          clearLabel="No group"
          loading={groups.isPending}
          error={groups.error && errorMessage(groups.error)}
        />
      </Field>
      <Field label="Representative" name="representative">
        <ReferenceOptionInput
          kind="account_subarea"
          value={account.representative}
          onValueChange={representative => onChange({ representative: representative.toUpperCase() })}
        />
      </Field>
      <TextField label="PAN" maxLength={40} {...capitals('pan')} />
      <SelectField
        label="Statement"
        name="financial_statement"
        options={statementOptions(account.financial_statement)}
        value={account.financial_statement}
        onValueChange={financial_statement => onChange({ financial_statement })}
      />
      {children}
    </FieldSection>
  );
}

/**
 * Builds the choices for the statement, the empty one first, which leaves the decision to the
 * account type.
 */
function statementOptions(saved: string) {
  const known = Object.entries(statementLabels).map(([value, label]) => ({ value, label }));
  // A saved value that has no label here becomes a choice under its own text, or the select would
  // have no option for it. An empty value adds nothing, as the first choice already stands for it.
  // If "Other" were saved and unknown, the list would be "Use account type", "Other" and then the
  // known ones.
  const other = saved && !(saved in statementLabels) ? [{ value: saved, label: saved }] : [];
  return [{ value: '', label: 'Use account type' }, ...other, ...known];
}
