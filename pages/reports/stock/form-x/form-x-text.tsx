/*
 * Lays out the text of a self certification form from five values. The screen draws it twice with
 * the same values, as the preview and as the printed sheet, so the two can't differ in wording. It
 * keeps no state and reads nothing else, and a missing particular becomes a line to write on.
 */
import { formatDate } from '@zarvo/values/format';
import styles from './form-x.module.css';
import type { FormXSearch } from './route';

/** A line to be filled in by hand. */
const BLANK = '_'.repeat(24);

/** The form's text, whose wording the rules give: it may not be changed. */
export function FormXText({ owner, parent, address, place, date }: FormXSearch) {
  // Missing values arrive as empty texts, not as undefined, hence || and not ??. 'Tenali' prints
  // as TENALI, and '' as 24 underscores. The date doesn't pass through here.
  const filled = (text: string) => text.toUpperCase() || BLANK;
  return (
    <div className={styles.text}>
      <div className={styles.heading}>
        <div className={styles.title}>FORM-X</div>
        <div>
          Self Certification by the Manufacturers / Dealers / Retailers regarding stocks of Insecticides
        </div>
        <div>[See sub-rule (7) of rule 10]</div>
      </div>
      <p>
        I, {filled(owner)}, Son / Daughter of {filled(parent)}, licensed to have a manufacturing /
        distribution / retailing unit at {filled(address)}, hereby certify that I have maintained all the
        registers in the format prescribed in the Insecticides Rules, 1971 under my signature.
      </p>
      <p>
        The registers are kept under my secured custody and are open to scrutiny anytime by the Insecticide
        Inspector, licensing officer or any other authorized by the Central or the State Government in this
        behalf.
      </p>
      <div className={styles.closing}>
        <div>
          <div>Place : {filled(place)}</div>
          <div className={styles.date}>Date : {formatDate(date)}</div>
        </div>
        <div>Signature of the In-charge with seal.</div>
      </div>
    </div>
  );
}
