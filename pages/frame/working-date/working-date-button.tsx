import { useEffect, useReducer, useRef, useState } from 'react';
import { isOpenKey } from '~/kit/keyboard/key-event';
import { shortcutProps } from '~/kit/keyboard/key-hint';
import { isDialogOpen } from '~/kit/keyboard/page-elements';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { whilePageVisible } from '~/runtime/page-visible';
import {
  calendarDate,
  clockTime,
  useWorkingDate,
  useWorkingDateOffset,
  workingNow,
} from '~/runtime/working-date';
import { useWindowKey } from '../window-keys';
import { slashedDate } from './slashed-date';
import styles from './working-date.module.css';

const workingDatePopup = new LaterPart(async () => (await import('./working-date-popup')).WorkingDatePopup);

const REDRAW_EVERY_MS = 15_000;

/** The date and time on which new work is dated. It stands out while it isn't the computer's own. */
export function WorkingDateButton() {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const WorkingDatePopup = useLaterPart(workingDatePopup);
  useWindowKey(event => {
    // The key works also while a list of names is open: a date that comes to mind there would be typed into the name.
    if (!matchesJob(event, 'workingDate') || !isOpenKey(event) || event.repeat || isDialogOpen()) return;
    event.preventDefault();
    setOpen(true);
  });
  useClock();

  const now = new Date();
  const working = workingNow(now);
  const otherDate = calendarDate(working) !== calendarDate(now);
  const otherTime = clockTime(working) !== clockTime(now);
  const date = slashedDate(calendarDate(working));
  const time = timeText(working);
  const name = [
    `Working date ${date} ${time}`,
    otherDate && 'not today',
    otherTime && 'not the real time',
  ].filter(Boolean);
  return (
    <>
      <button
        ref={button}
        type="button"
        aria-label={name.join(', ')}
        aria-haspopup="dialog"
        aria-expanded={open}
        className={styles.button}
        onClick={() => setOpen(!open)}
        {...shortcutProps('workingDate')}
        // The button's tip names it, since the button itself shows only date and time.
        data-shortcut-label="Working date"
      >
        <span data-set={otherDate || undefined}>{date}</span>{' '}
        <span data-set={otherTime || undefined}>{time}</span>
      </button>
      {WorkingDatePopup && <WorkingDatePopup open={open} onOpenChange={setOpen} button={button} />}
    </>
  );
}

/**
 * A time as "3:05 pm". It is written without the browser's own formats: to set one up takes a tenth of a tab's whole
 * start.
 */
function timeText(moment: Date): string {
  const [hours, minutes] = [moment.getHours(), moment.getMinutes()];
  return `${hours % 12 || 12}:${String(minutes).padStart(2, '0')} ${hours < 12 ? 'am' : 'pm'}`;
}

/** Draws again with every change of the working date, and often enough for the time that is shown. */
function useClock(): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useWorkingDate();
  useWorkingDateOffset();
  useEffect(
    () =>
      whilePageVisible(() => {
        redraw();
        const timer = setInterval(redraw, REDRAW_EVERY_MS);
        return () => clearInterval(timer);
      }),
    [],
  );
}
