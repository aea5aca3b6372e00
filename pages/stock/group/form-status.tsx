import { counted } from '@zarvo/values/format';
import { SaveHint } from '~/kit/keyboard/key-hint';
import type { GroupFormProblem } from './model';
import styles from './screen.module.css';

export interface FormMessage {
  text: string;
  isError?: boolean;
}

interface FormStatusProps {
  /** How many packings a save keeps. */
  count: number;
  message: FormMessage | null;
  problems: readonly GroupFormProblem[];
  isDirty: boolean;
  readOnly: boolean;
}

export function FormStatus({ count, ...state }: FormStatusProps) {
  return (
    <div className={styles.status}>
      <span>{counted(count, 'packing')}</span>
      <State {...state} />
    </div>
  );
}

function State({ message, problems: [first, ...more], isDirty, readOnly }: Omit<FormStatusProps, 'count'>) {
  if (message && !message.isError) return <span role="status">{message.text}</span>;
  const error = message?.text ?? first?.message;
  if (error) {
    return (
      <span role="alert" className={styles.error}>
        {error}
        {!message && more.length > 0 && ` (and ${more.length} more)`}
      </span>
    );
  }
  if (isDirty) {
    return (
      <span>
        <SaveHint>Changed</SaveHint>
      </span>
    );
  }
  return readOnly && <span>Read-only copy: change groups in the desktop app.</span>;
}
