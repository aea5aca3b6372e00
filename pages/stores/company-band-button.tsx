/*
 * Renders the company's button in the header and keeps the picker's open state beside it. A click,
 * the key of the `company` job and a window event all set that one state; the event lets
 * `openCompanyAndYear` be called from anywhere without a reference to the mounted button.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { shortcutProps } from '~/kit/keyboard/key-hint';
import { canHandleScreenKey } from '~/kit/keyboard/screen-keys';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { keyText } from '~/runtime/keyboard/key-text';
import { type LaterPart, useLaterPart } from '~/runtime/later-part';
import styles from './company-band-button.module.css';

export interface CompanyPickerProps {
  open: boolean;
  onClose: () => void;
}

interface CompanyBandButtonProps {
  picker: LaterPart<CompanyPickerProps>;
  children: ReactNode;
}

const OPEN_PICKER = 'zarvo-open-company-and-year';

export function openCompanyAndYear(): void {
  window.dispatchEvent(new Event(OPEN_PICKER));
}

/** The company's name in the header: opens the picker by a click, by its key, or when the page asks for it. */
export function CompanyBandButton({ picker, children }: CompanyBandButtonProps) {
  const [open, setOpen] = useState(false);
  // While this is falsy only the button is rendered. `open` is kept meanwhile, so an early click
  // takes effect once the picker is there.
  const Picker = useLaterPart(picker);
  useEffect(() => {
    const controller = new AbortController();
    const { signal } = controller;
    const show = () => setOpen(true);
    const press = (event: KeyboardEvent) => {
      // Returns before `preventDefault`, so a press that isn't for this job keeps its usual
      // effect.
      if (!matchesJob(event, 'company') || !canHandleScreenKey(event)) return;
      event.preventDefault();
      show();
    };
    window.addEventListener(OPEN_PICKER, show, { signal });
    window.addEventListener('keydown', press, { signal });
    // Both listeners share the signal, so one abort removes them together.
    return () => controller.abort();
  }, []);

  return (
    <>
      <button
        type="button"
        title={`Company and year (${keyText('company')})`}
        className={styles.company}
        onClick={() => setOpen(true)}
        {...shortcutProps('company')}
      >
        {children}
      </button>
      {Picker && <Picker open={open} onClose={() => setOpen(false)} />}
    </>
  );
}
