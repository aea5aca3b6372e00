import { NumberField } from '~/kit/fields/number-field';

interface RateFieldsProps {
  label: string;
  daysLabel?: string;
  rate: number;
  basis: number;
  /** The longest "year" in days that a rate may be for. */
  mostDays?: number;
  onRate: (rate: number) => void;
  onBasis: (basis: number) => void;
}

/** The fields for a rate: so many percent for so many days. */
export function RateFields({
  label,
  daysLabel = 'for days',
  rate,
  basis,
  mostDays = 999,
  onRate,
  onBasis,
}: RateFieldsProps) {
  return (
    <>
      <NumberField label={label} fieldWidth="8.5rem" max={99.99} value={rate} onValueChange={onRate} />
      <NumberField
        label={daysLabel}
        fieldWidth="8.5rem"
        max={mostDays}
        value={basis}
        onValueChange={onBasis}
      />
    </>
  );
}
