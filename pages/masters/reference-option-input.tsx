/*
 * Offers saved texts through the browser's own datalist while the caller keeps the text. The value
 * goes to useReferenceOptions to find matches, and an edit goes back through onValueChange, which
 * brings in a new value and with it other matches.
 */
import { type ComponentProps, useId } from 'react';
import { TextInput } from '~/kit/fields/text-field';
import { type ReferenceOptionKind, useReferenceOptions } from './reference-options';

interface ReferenceOptionInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'list'> {
  kind: ReferenceOptionKind;
  value: string;
  onValueChange: (text: string) => void;
}

/** A text field that offers the saved texts of a kind; any other text will do as well. */
export function ReferenceOptionInput(props: ReferenceOptionInputProps) {
  const { kind, value, onValueChange, readOnly = false, ...rest } = props;
  const listId = useId();
  // A read-only field sends no request, and until a first answer arrives the list is simply empty.
  const { options = [] } = useReferenceOptions(kind, value, !readOnly);
  return (
    <>
      <TextInput
        {...rest}
        list={listId}
        readOnly={readOnly}
        value={value}
        onChange={({ target }) => onValueChange(target.value)}
      />
      <datalist id={listId}>
        {options.map(({ id, label, category }) => (
          <option key={id} value={label}>
            {category}
          </option>
        ))}
      </datalist>
    </>
  );
}
