/*
 * Lets the user set, change or clear the supplier's account, and shows how it stands against the
 * GSTIN on the bill. SupplierField keeps no state: a choice goes to onChoose as a party, a cleared
 * field as null. With a party, ChosenSupplier shows the account's facts and warns of a different
 * GSTIN. With none, once loading is over, UnknownSupplier offers accounts with a near GSTIN or the
 * making of a new one.
 */
import { gstinProblem, nearSuppliers } from '@zarvo/bill-model/bill-read/header';
import type { BillReadHeader } from '@zarvo/bill-model/bill-read/read-entries';
import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import { cleanGstin } from '@zarvo/values/gstin';
import { Lookup } from '~/kit/choose/lookup';
import { Button } from '~/kit/fields/button';
import { Field } from '~/kit/fields/field';
import {
  balanceText,
  PARTY_LOOKUP_COLUMNS,
  PARTY_LOOKUP_WIDTH,
  type PartyOption,
  partyFromAccount,
  partyOptionValue,
} from '../bill-party';
import styles from './photo-bill.module.css';

/**
 * focusTarget in use-missing-from-bill.ts looks for this id by its text, so a change here must be
 * made there too, or the focus won't come back to the field.
 */
const FIELD_ID = 'read-party';

interface SupplierFieldProps {
  header: BillReadHeader;
  party: BillParty | null;
  parties: readonly PartyOption[];
  loading: boolean;
  onChoose: (party: BillParty | null) => void;
  onRefresh: (reason: 'open' | 'miss') => void;
  onAddNew: () => void;
}

/** Whose bill it is: the account with the printed GSTIN, or the one that the user says. */
export function SupplierField(props: SupplierFieldProps) {
  const { header, party, parties, loading, onChoose, onRefresh, onAddNew } = props;
  // The party is made from the account and the address together, as the lookup's value is built
  // from both ids; the account alone would not tell two of its addresses apart.
  const choose = ({ account, address }: PartyOption) => onChoose(partyFromAccount(account, address));
  return (
    <div className={styles.supplier}>
      <Field label="Supplier" htmlFor={FIELD_ID} width="min(32rem, 100%)">
        <Lookup
          mustChoose
          options={parties}
          columns={PARTY_LOOKUP_COLUMNS}
          panelWidth={PARTY_LOOKUP_WIDTH}
          loading={loading}
          placeholder="Choose the supplier's account"
          value={party ? partyOptionValue(party.account_id, party.address_id) : ''}
          label={party?.name ?? ''}
          onSelect={choose}
          onClear={() => onChoose(null)}
          onRefresh={onRefresh}
          onAddNew={onAddNew}
          addNewLabel="New supplier"
        />
      </Field>
      {party ? (
        <ChosenSupplier header={header} party={party} parties={parties} />
      ) : (
        !loading && (
          <UnknownSupplier
            {...props}
            choose={option => {
              choose(option);
              // The choice takes its button away, and the focus goes to the field.
              document.getElementById(FIELD_ID)?.focus();
            }}
          />
        )
      )}
    </div>
  );
}

function ChosenSupplier({
  header,
  party,
  parties,
}: Pick<SupplierFieldProps, 'header' | 'parties'> & { party: BillParty }) {
  // Cleaned for the comparison only; the facts show the account's own text. The comparison is
  // exact, so header.supplierGstin has to be in the same cleaned form.
  const gstin = cleanGstin(party.gstin);
  // Matches by the account alone, so the first of its options gives the balance whichever address
  // was chosen. An account that isn't in the list shows no balance.
  const balance = parties.find(({ account }) => account.id === party.account_id)?.balance;
  const facts = [party.place, party.gstin, balance && balanceText(balance)].filter(Boolean);
  // Both sides must have a GSTIN before they can disagree: an account without one, or a bill on
  // which none was read, gives no warning.
  const isOther = gstin !== '' && header.supplierGstin !== '' && gstin !== header.supplierGstin;
  return (
    <>
      <span className={styles.quiet}>{facts.join(' · ')}</span>
      {isOther && (
        <span className={styles.wrong}>
          {`The bill's GSTIN is ${header.supplierGstin}; this account's is ${gstin}.`}
        </span>
      )}
    </>
  );
}

interface UnknownSupplierProps extends Pick<SupplierFieldProps, 'header' | 'parties' | 'onAddNew'> {
  /**
   * Takes the whole option, unlike onChoose: SupplierField turns it into a party and then moves
   * the focus.
   */
  choose: (option: PartyOption) => void;
}

/** Asks who the supplier is when no account has the printed GSTIN: it may be misread, or the supplier may be new. */
function UnknownSupplier({ header, parties, onAddNew, choose }: UnknownSupplierProps) {
  const { supplierGstin: gstin, read } = header;
  // A problem with the printed GSTIN is said in place of "No account has GSTIN", and it holds back
  // the New supplier button, so no account is begun from that number here. Near accounts are
  // offered either way.
  const problem = gstinProblem(gstin);
  const near = nearSuppliers(parties, gstin);
  const name = read?.result.supplier_name;
  return (
    <div className={styles.unknown}>
      <span>{problem || `No account has GSTIN ${gstin}.`}</span>
      {near.length > 0 && (
        <>
          Is it
          {near.map(option => (
            <Button key={option.value} size="small" data-enter-skip="" onClick={() => choose(option)}>
              {option.label} {option.address?.gstin}
            </Button>
          ))}
        </>
      )}
      {!problem && (
        <Button size="small" data-enter-skip="" onClick={onAddNew}>
          New supplier{name && `: ${name}`}
        </Button>
      )}
    </div>
  );
}
