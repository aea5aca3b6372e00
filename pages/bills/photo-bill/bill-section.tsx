import type { BillReadHeader } from '@zarvo/bill-model/bill-read/read-entries';
import type { PhotoBillFields } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { MissingBillBook } from '../missing-book';
import { BillFacts } from './bill-facts';
import { BillHeaderFields } from './bill-header-fields';
import styles from './photo-bill.module.css';
import { withParty } from './read-bill';
import { SupplierField } from './supplier-field';
import type { PhotoBillEntry } from './use-photo-bill-entry';

interface BillSectionProps {
  entry: PhotoBillEntry;
  header: BillReadHeader;
  fields: PhotoBillFields;
  disabled: boolean;
  onAddSupplier: () => void;
}

/** Whose bill it is, and what it says of itself. */
export function BillSection({ entry, header, fields, disabled, onAddSupplier }: BillSectionProps) {
  const { bill, books, lack, parties, accounts, accountTypes, companyState, refreshLookups } = entry;
  return (
    <section aria-labelledby="read-bill" className={styles.bill}>
      <h2 id="read-bill" tabIndex={-1}>
        The bill
      </h2>
      <BillFacts header={header} />
      <fieldset disabled={disabled} className={styles.header}>
        <SupplierField
          header={header}
          party={bill.party}
          parties={parties}
          loading={accounts.isPending || accountTypes.isPending}
          onChoose={party => updatePhotoBill(now => withParty(now, party, companyState))}
          onRefresh={refreshLookups}
          onAddNew={onAddSupplier}
        />
        <BillHeaderFields fields={fields} books={books} isLacking={lack !== ''} />
      </fieldset>
      <MissingBillBook lack={lack} />
    </section>
  );
}
