import { type ReactNode, use, useId } from 'react';
import { classNames } from '../theme/class-names';
import { ContextHelp } from './context-help';
import styles from './field.module.css';
import { FieldErrorsContext, FieldFrameContext } from './field-control';

/** The look of an entry input inside a `Field`: text inputs, selects, date fields and lookups. */
export const fieldInputClass = styles.control ?? '';

/** How a label looks above its control on a phone. */
const fieldLabelPhoneClass = styles.phoneLabel ?? '';

interface FieldProps {
  label: ReactNode;
  /** The control's name in its form; what the form finds wrong with it then stands beside it. */
  name?: string | undefined;
  /** The id of the control, where it has one of its own. The kit's controls otherwise take theirs from the field. */
  htmlFor?: string | undefined;
  width?: string | undefined;
  labelClass?: string | undefined;
  help?: ReactNode;
  /** What is worth knowing of the value, and keeps nobody from going on. */
  note?: string | undefined;
  /** What the screen itself finds wrong with the value. */
  error?: string | undefined;
  children: ReactNode;
}

export function Field(props: FieldProps) {
  const { label, name, htmlFor, width, labelClass, help, note, children } = props;
  const ownId = useId();
  const id = htmlFor ?? ownId;
  const errorId = `${id}-error`;
  const noteId = `${id}-note`;
  const found = use(FieldErrorsContext)[name ?? ''];
  const error = props.error || found;
  const control = {
    id,
    name,
    className: fieldInputClass,
    ...(note && { 'aria-describedby': noteId }),
    ...(error && { 'aria-invalid': true as const, 'aria-describedby': errorId }),
  };
  const labelText = typeof label === 'string' ? label : '';
  const caption = (
    <label htmlFor={id} className={classNames(styles.label, fieldLabelPhoneClass, labelClass)}>
      {label}
    </label>
  );
  return (
    <div data-field="" data-noted={note ? '' : undefined} className={styles.field} style={{ width }}>
      {help ? (
        <div className={styles.helped}>
          {caption}
          <ContextHelp label={`Help with ${labelText || 'the field'}`}>{help}</ContextHelp>
        </div>
      ) : (
        caption
      )}
      <FieldFrameContext value={{ control, label: labelText }}>{children}</FieldFrameContext>
      {note && (
        <span id={noteId} className={styles.note}>
          {note}
        </span>
      )}
      {error && (
        <span id={errorId} role="alert" className={styles.error}>
          {error}
        </span>
      )}
    </div>
  );
}
