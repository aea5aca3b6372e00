/*
 * Renders the text that follows an account's statement: a note of agreement to sign, a letter
 * asking the party to confirm its balance, and a block in which the party does so. The company's
 * address appears twice, first as the sender and then as the addressee of the reply. The dates and
 * the balance are prepared once, so the request and the confirmation can't state different ones.
 * Missing company or account details leave gaps or drop lines, and the letter still renders.
 */
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import { formatDate } from '@zarvo/values/format';
import { formatBalance } from '~/kit/figures/formats';
import { ownAddress } from '~/masters/account-addresses';
import type { CompanyInfo } from '~/runtime/company/company-info';
import styles from './confirmation-letter.module.css';

export interface ConfirmationLetterProps {
  /**
   * While undefined, the company's name is blank and its address lines and GSTIN are left out.
   */
  company: CompanyInfo | undefined;
  /**
   * While undefined, the letter is addressed to `name` and has no address lines. The same name
   * also stands in for an empty `legal_name`.
   */
  account: Account | undefined;
  /** The name of the account as the books have it. */
  name: string;
  /** The balance to confirm, above zero in debit. */
  balance: number;
  /**
   * The first day of the statement; `end` is its last day and also the day of the balance.
   */
  start: string;
  end: string;
  /** The date of the letter. */
  dated: string;
}

/** The letter below a statement that asks the party to confirm its balance. */
export function ConfirmationLetter(props: ConfirmationLetterProps) {
  const { company, account, name, dated } = props;
  const [start, end] = [props.start, props.end].map(date => (
    <span key={date} className={styles.whole}>
      {formatDate(date)}
    </span>
  ));
  // The sign turns into a Dr or Cr mark, so -5 reads "Rs. 5.00 Cr". The same element serves the
  // letter and the confirmation block.
  const balance = <b className={styles.whole}>Rs. {formatBalance(props.balance)}</b>;
  const companyName = company?.name ?? '';
  // Printed only in the confirmation block, under the company as addressee; the GSTIN further up
  // is the party's own.
  const gstin = company?.map.get('gstin');
  // The account may be there without an address of its own, so the fields below are read with
  // `?.`, and the place then falls back to the account's city.
  const address = account && ownAddress(account);
  return (
    <>
      <div className={styles.agreed}>
        <p>
          All entries in the above statement were agreed with our Books of Accounts and also agreeing the
          interest clause mentioned in your Invoice.
        </p>
        <p className={styles.signature}>Signature with Seal</p>
      </div>
      <div className={styles.letter}>
        <CompanyAddress company={company} capitals />
        <div className={`${styles.ends} ${styles.addressee}`}>
          <span>To</span>
          <span>Date : {formatDate(dated)}</span>
        </div>
        <b>{account?.legal_name || name}</b>
        <Lines
          texts={[
            address?.address_1,
            address?.address_2,
            joined(address?.place.trim() || account?.city, address?.pincode),
            address?.district,
            address?.gstin && `GSTIN : ${address.gstin}`,
          ]}
        />
        <p>
          <b>Sub: Balance Confirmation as on {end}</b>
        </p>
        <p>
          We are herewith enclosing your Account Statement for the period {start} to {end}. The Balance as on{' '}
          {end} shown in your Account Statement is {balance}. You are requested to reconcile the above said
          balance with your books of Accounts and confirm the same in the confirmation block provided below
          and send one copy to us with your signature and seal.
        </p>
        <p>
          Thanking you,
          <br />
          Yours Faithfully
        </p>
        <p>
          for <b>{companyName}</b>
        </p>
        <p className={styles.signature}>Mg.Partner/Partner</p>
        <div className={styles.block}>[ Balance Confirmation Block ]</div>
        <div>To</div>
        <CompanyAddress company={company} />
        <Lines texts={[gstin && `GSTIN : ${gstin}`]} />
        <p>Dear Sir,</p>
        <p>
          We herewith agree with the debit/credit balance of {balance} shown in your account statements as on{' '}
          {end}. All entries were tallied with our books of accounts upto {end}.
        </p>
        <div className={`${styles.ends} ${styles.signature}`}>
          <span>
            Date :<br />
            Place :
          </span>
          <span>Authorized Signature &amp; Seal</span>
        </div>
      </div>
    </>
  );
}

/**
 * Used with `capitals` as the heading of the letter, and without it where the party writes back.
 */
function CompanyAddress({
  company,
  capitals = false,
}: Pick<ConfirmationLetterProps, 'company'> & { capitals?: boolean }) {
  // Gives undefined for a missing company as well as for a missing key, and `Lines` passes over
  // both.
  const text = (key: string) => company?.map.get(key);
  const name = company?.name ?? '';
  return (
    <div>
      <b>{capitals ? name.toUpperCase() : name}</b>
      <Lines
        texts={[
          text('address_1'),
          text('address_2'),
          joined(text('place'), text('pincode')),
          text('address_3'),
        ]}
      />
    </div>
  );
}

/** Those texts that say something, one below the other. */
function Lines({ texts }: { texts: (string | undefined)[] }) {
  // Undefined, empty and blank texts render nothing, so callers can hand over optional fields
  // without checking them first.
  return texts.map(text => text?.trim() && <div key={text}>{text.trim()}</div>);
}

/**
 * Joins what there is of the two: "Tenali" and "522201" give "Tenali - 522201", either one alone
 * stands without the dash, and neither gives an empty string, which `Lines` then leaves out.
 */
function joined(place: string | undefined, pincode: string | undefined): string {
  return [place?.trim(), pincode?.trim()].filter(Boolean).join(' - ');
}
