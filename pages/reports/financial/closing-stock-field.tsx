import { useState } from 'react';
import { TextField } from '~/kit/fields/text-field';
import { parseAmountText } from '~/kit/figures/amount-text';
import { formatFixedAmount } from '~/kit/figures/formats';

interface ClosingStockFieldProps {
  id: string;
  /** The amount that the user typed, as the address has it. */
  typed: number | undefined;
  /** The amount that the statement reckons with; nothing before there is a statement. */
  used: number | undefined;
  onChange: (closingStock: number | undefined) => Promise<void>;
}

/** The field for a closing stock, which takes the place of the valued one. It counts once the field is left. */
export function ClosingStockField({ id, typed, used, onChange }: ClosingStockFieldProps) {
  const [text, setText] = useState<string | null>(null);
  const leave = async () => {
    if (text === null) return;
    await onChange(parseAmountText(text));
    setText(null);
  };
  return (
    <TextField
      id={id}
      label="Closing stock"
      fieldWidth="17rem"
      inputMode="decimal"
      style={{ textAlign: 'right' }}
      placeholder={used === undefined ? 'From stock valuation' : formatFixedAmount(used)}
      value={text ?? (typed === undefined ? '' : formatFixedAmount(typed))}
      onChange={event => setText(event.target.value)}
      onBlur={() => void leave()}
    />
  );
}
