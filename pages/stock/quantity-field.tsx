import { TextField } from '~/kit/fields/text-field';

interface QuantityFieldProps {
  id?: string;
  label: string;
  name: string;
  width?: string;
  required?: boolean;
  /** The number, which is shown without its sign; blank for 0. */
  value: number;
  step?: string;
  placeholder?: string;
  onChange: (typed: string) => void;
}

/** How many units, cases or rupees: which way goods go is the entry's to say, so no sign is typed. */
export function QuantityField(props: QuantityFieldProps) {
  const { label, name, width = '9.5rem', required = false, value, step = 'any', placeholder } = props;
  return (
    <TextField
      id={props.id}
      type="number"
      label={label}
      name={name}
      fieldWidth={width}
      required={required}
      min={required ? 0.001 : 0}
      step={step}
      placeholder={placeholder}
      // The field keeps the typed text: "2." is on its way to 2.5.
      defaultValue={value ? Math.abs(value) : ''}
      onChange={({ target }) => {
        // Whoever types −5 for what was lost means 5.
        if (target.value.startsWith('-')) target.value = target.value.slice(1);
        props.onChange(target.value);
      }}
    />
  );
}
