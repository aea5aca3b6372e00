import type { RefObject } from 'react';
import { Popover, PopoverContent } from '~/kit/fields/popover';
import styles from './working-date.module.css';
import { WorkingDateForm } from './working-date-form';

interface WorkingDatePopupProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The button over the popup, whose press closes it. */
  button: RefObject<HTMLElement | null>;
}

export function WorkingDatePopup({ open, onOpenChange, button }: WorkingDatePopupProps) {
  return (
    <Popover
      open={open}
      onOpenChange={(next, { event }) => {
        const onButton = event.target instanceof Node && button.current?.contains(event.target);
        if (!onButton) onOpenChange(next);
      }}
    >
      <PopoverContent anchor={button} align="end" aria-label="Working date and time" className={styles.popup}>
        <WorkingDateForm onDone={() => onOpenChange(false)} />
      </PopoverContent>
    </Popover>
  );
}
