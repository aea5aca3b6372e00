/*
 * Asks for the agreed price of one line and hands a valid number to the parent, which decides
 * whether it's kept. The typed text and the problem message live here and start from the line at
 * mount, so the parent has to remount the form, by its key, to show another line. Cancelling calls
 * back without passing a price on.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { TextField } from '~/kit/fields/text-field';
import { formatFixedAmount } from '~/kit/figures/formats';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import type { ReportLine } from '~/kit/report/report-view';
import styles from './screen.module.css';

interface PriceFormProps {
  line: ReportLine;
  onKeep: (price: number) => void;
  onCancel: () => void;
}

/** The form under the grid in which the price is typed that was agreed for one line. */
export function PriceForm({ line, onKeep, onCancel }: PriceFormProps) {
  const { agreed = 0, billed = 0 } = line.figures;
  const input = useRef<HTMLInputElement>(null);
  // An agreed price of 0 means that there is none, so the field starts empty instead of showing 0.
  const [text, setText] = useState(agreed ? String(agreed) : '');
  const [problem, setProblem] = useState('');
  // Runs once at mount: a later render would otherwise select the text again while it's being
  // typed.
  useEffect(() => {
    if (input.current) focusAndSelect(input.current);
  }, []);
  useScreenKeys({ back: { run: onCancel, label: 'Cancel' } });
  const keep = (event: FormEvent) => {
    event.preventDefault();
    // An empty field converts to 0 and so clears the price, as a typed 0 does. A price of -5 fails
    // the check below and shows the problem.
    const price = Number(text);
    // For a text such as "1-2" the field gives none at all, as if the price were to be cleared.
    const isPrice = price >= 0 && !input.current?.validity.badInput;
    setProblem(isPrice ? '' : 'Enter the actual price, or 0 to clear it.');
    if (isPrice) onKeep(price);
  };
  return (
    <form aria-label="Actual price" noValidate className={styles.price} onSubmit={keep}>
      <TextField
        ref={input}
        type="number"
        min={0}
        step={0.01}
        label="Act.Price"
        fieldWidth="12rem"
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <span>
        {line.name} · {line.text.invoice} · Bill Price {formatFixedAmount(billed)}
      </span>
      <span className={styles.hint}>Enter keeps it · Esc cancels</span>
      {problem && (
        <span role="alert" className={styles.message}>
          {problem}
        </span>
      )}
    </form>
  );
}
