/*
 * Wraps one header input in four ready-made fields, each with its own label, width, greatest
 * length and kind of characters. They hold no state: the value comes from the caller, and typed
 * text goes back through onText.
 */
import { stateCodeProblem } from '@zarvo/bill-model/bill-checks';
import { gstinDoubt, gstinFormatProblem } from '@zarvo/values/gstin';
import { HeaderText } from './header-text';

// The particulars that are written of the party and of whoever gets the goods alike.

interface ParticularProps {
  id: string;
  value: string;
  onText: (text: string) => void;
  disabled?: boolean;
}

/**
 * Spaces around the text are cut before the caller gets it. A doubt is shown only where the format
 * has no problem.
 */
export function GstinField({ onText, ...field }: ParticularProps) {
  return (
    <HeaderText
      {...field}
      form="capitals"
      label="GSTIN"
      width="11.5rem"
      maxLength={15}
      placeholder="Unregistered"
      problem={gstinFormatProblem(field.value) || gstinDoubt(field.value)}
      onText={text => onText(text.trim())}
    />
  );
}

/**
 * The fixed props come after the spread, so a caller can't replace them.
 */
export function StateField(field: ParticularProps & { required?: boolean }) {
  return (
    <HeaderText
      {...field}
      form="digits"
      label="State"
      width="4rem"
      maxLength={2}
      problem={stateCodeProblem(field.value)}
    />
  );
}

export function MobileField(field: ParticularProps & { pattern?: string }) {
  return <HeaderText {...field} form="digits" label="Mobile" width="8.25rem" maxLength={10} />;
}

export function AadhaarField(field: ParticularProps) {
  return <HeaderText {...field} form="digits" label="Aadhaar" width="9.75rem" maxLength={12} />;
}
