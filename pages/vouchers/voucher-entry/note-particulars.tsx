import { particularsToLines } from '@zarvo/bill-model/financial-note';
import type { KeyboardEvent } from 'react';
import { fieldInputClass } from '~/kit/fields/field';
import { TextInput } from '~/kit/fields/text-field';
import { hasModifier, isOpenKey } from '~/kit/keyboard/key-event';
import styles from './note-particulars.module.css';
import type { VoucherSheet } from './voucher-sheet';

const LONGEST_LINE = 100;

interface NoteParticularsProps {
  particulars: string;
  sheet: VoucherSheet;
}

/** The fields for what is printed on the note's slip. */
export function NoteParticulars({ particulars, sheet }: NoteParticularsProps) {
  const lines = particularsToLines(particulars);
  /** Lets Enter go to Save behind the last line that says something, instead of through all the empty ones. */
  const pressKey = (event: KeyboardEvent<HTMLInputElement>, place: number) => {
    const isLast = place === lines.length - 1 || !lines.slice(place).some(line => line.trim());
    if (event.key !== 'Enter' || !isLast || hasModifier(event) || !isOpenKey(event)) return;
    event.preventDefault();
    event.currentTarget.form?.querySelector<HTMLElement>('[type="submit"]')?.focus();
  };
  return (
    <section aria-label="Particulars" className={styles.particulars}>
      {lines.map((line, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place on the slip.
        <div key={place} className={styles.line}>
          <span>{place + 1}.</span>
          <TextInput
            id={`note-line-${place}`}
            className={fieldInputClass}
            aria-label={`Particulars line ${place + 1}`}
            maxLength={LONGEST_LINE}
            value={line}
            onChange={({ target }) => sheet.setParticulars(place, target.value)}
            onKeyDown={event => pressKey(event, place)}
          />
        </div>
      ))}
    </section>
  );
}
