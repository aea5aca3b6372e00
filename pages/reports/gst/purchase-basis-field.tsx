/*
 * Renders a controlled select over the dates in gstr3bBasisOptions: the choice comes in as `basis`
 * and leaves through `onBasis`, with no state kept here.
 */
import { SelectField } from '~/kit/fields/select';
import { gstr3bBasisOptions, type PurchaseBasis } from './purchase-basis';

interface PurchaseBasisFieldProps {
  label?: string;
  basis: PurchaseBasis;
  onBasis: (basis: PurchaseBasis) => void;
}

export function PurchaseBasisField({ label = 'Purchases by', basis, onBasis }: PurchaseBasisFieldProps) {
  return (
    <SelectField
      label={label}
      fieldWidth="14rem"
      value={basis}
      options={gstr3bBasisOptions}
      onValueChange={onBasis}
    />
  );
}
