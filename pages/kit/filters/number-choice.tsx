import { TextChoice } from './text-choice';

interface NumberChoiceProps {
  id: string;
  label: string;
  width: string;
  placeholder?: string;
  /** The number as the address has it; empty for none. */
  value: string;
  onChange: (typed: string) => void;
}

/**
 * A number among a report's choices. The address keeps only what reads as a number, and the field what is typed: "2."
 * is on its way to 2.5.
 */
export function NumberChoice({ width, ...rest }: NumberChoiceProps) {
  return (
    <TextChoice
      {...rest}
      fieldWidth={width}
      inputMode="decimal"
      accepted={typed => typed.replace(/[^\d.-]/g, '')}
    />
  );
}
