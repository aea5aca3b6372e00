import type { ReactNode } from 'react';
import styles from './field-button.module.css';

interface FieldButtonProps {
  label: string;
  title: string;
  onClick: () => void;
  children: ReactNode;
}

/** A small button inside a field, for the pointer: the field has a key for it and keeps the focus. */
export function FieldButton({ label, title, onClick, children }: FieldButtonProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      title={title}
      className={styles.button}
      onMouseDown={event => event.preventDefault()}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
