/*
 * Draws a month calendar with shortcuts for the working date, the day before it and, where the
 * date is optional, for none. Each way of choosing ends in `onChoose` with YYYY-MM-DD or an empty
 * string, and the panel keeps no date itself. The same bounds shut days in the grid and the
 * shortcuts.
 */
import { addDays, clampDate } from '@zarvo/values/calendar-date';
import { formatDate, isoDate } from '@zarvo/values/format';
import { DayPicker } from 'react-day-picker';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import 'react-day-picker/style.css';
import { Button } from '../button';
import styles from './calendar-panel.module.css';

interface CalendarPanelProps {
  value: string;
  workingDate: string;
  /** The first and the last day that can be chosen; empty for no bound. */
  min: string;
  max: string;
  required: boolean;
  onChoose: (date: string) => void;
}

export function CalendarPanel({ value, workingDate, min, max, required, onChoose }: CalendarPanelProps) {
  // A date lies outside when clamping it to the bounds would move it.
  const isOutside = (date: string) => clampDate(date, min, max) !== date;
  const shown = clampDate(value || workingDate, min, max);
  // Without bounds the dropdowns reach around the month shown: for 2024-03-05 from January 2014 to
  // December 2029.
  const year = Number(shown.slice(0, 4));
  const yesterday = addDays(workingDate, -1);
  return (
    <div className={styles.panel}>
      <DayPicker
        mode="single"
        captionLayout="dropdown"
        autoFocus={!isTouchMode()}
        showOutsideDays
        selected={value ? localDate(value) : undefined}
        today={localDate(workingDate)}
        labels={{ labelDayButton: (day, { today }) => (today ? `Today, ${dayName(day)}` : dayName(day)) }}
        defaultMonth={localDate(shown)}
        startMonth={localDate(min || `${year - 10}-01-01`)}
        endMonth={localDate(max || `${year + 5}-12-31`)}
        disabled={day => isOutside(isoDate(day))}
        onSelect={day => {
          // The picker gives no day when the chosen one is taken again, which clears an optional
          // date and leaves a required one alone.
          if (day) onChoose(isoDate(day));
          else if (!required) onChoose('');
        }}
      />
      <div className={styles.buttons}>
        <Button size="small" disabled={isOutside(workingDate)} onClick={() => onChoose(workingDate)}>
          Today {formatDate(workingDate).slice(0, 5)}
        </Button>
        <Button size="small" disabled={isOutside(yesterday)} onClick={() => onChoose(yesterday)}>
          Yesterday
        </Button>
        {!required && (
          <Button size="small" disabled={!value} onClick={() => onChoose('')}>
            Clear
          </Button>
        )}
      </div>
    </div>
  );
}

/** A day's name for screen readers as it is said in India, with the number that the button shows. */
function dayName(day: Date): string {
  return day.toLocaleDateString('en-IN', { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' });
}

/** The date's midnight here: the picker counts days of the local calendar. */
function localDate(date: string): Date {
  // Without a time, the string would be read as midnight UTC, which is still the day before in
  // zones west of Greenwich.
  return new Date(`${date}T00:00`);
}
