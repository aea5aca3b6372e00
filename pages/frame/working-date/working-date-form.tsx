import { type KeyboardEvent, type SubmitEvent, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { ContextHelp } from '~/kit/fields/context-help';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { TextField } from '~/kit/fields/text-field';
import { isPlainEnter } from '~/kit/keyboard/key-event';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { keyText } from '~/runtime/keyboard/key-text';
import {
  calendarDate,
  clockTime,
  hasWorkingDate,
  outsideBooks,
  setWorkingDate,
  todayInYear,
  workingNow,
  workingYear,
} from '~/runtime/working-date';
import { openCompanyAndYear } from '~/stores/company-band-button';
import { slashedDate } from './slashed-date';
import styles from './working-date.module.css';

export function WorkingDateForm({ onDone }: { onDone: () => void }) {
  const [opened] = useState(() => {
    const moment = workingNow();
    return { date: calendarDate(moment), time: clockTime(moment) };
  });
  const [date, setDate] = useState(opened.date);
  const [time, setTime] = useState(opened.time);
  const timeField = useRef<HTMLInputElement>(null);
  const year = workingYear();
  const [start, end] = [year.start.slice(0, 10), year.end.slice(0, 10)];
  const problem = outsideBooks(date, start, end);
  const today = todayInYear();
  const realDate = calendarDate();
  const differs = hasWorkingDate() || date !== today || time !== opened.time;

  const goOn = (event: KeyboardEvent) => {
    if (!isPlainEnter(event)) return;
    event.preventDefault();
    if (timeField.current) focusAndSelect(timeField.current);
  };
  const set = (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (problem) {
      const field = event.currentTarget.querySelector<HTMLInputElement>('[aria-invalid]');
      if (field) focusAndSelect(field);
      return;
    }
    // Where no other time was typed, the working clock runs on.
    setWorkingDate(date, time === opened.time ? null : time);
    onDone();
  };
  const goBack = () => {
    setWorkingDate();
    onDone();
  };
  const openOther = () => {
    onDone();
    openCompanyAndYear();
  };
  return (
    <form className={styles.form} onSubmit={set}>
      <b>Working date and time</b>
      <Field label="Working date" error={problem}>
        <DateInput
          required
          value={date}
          min={start || undefined}
          max={end || undefined}
          onChange={change => setDate(change.target.value)}
          onKeyDown={goOn}
        />
        <output className={styles.weekday}>{weekday(date)}</output>
      </Field>
      <TextField
        ref={timeField}
        type="time"
        label="Time"
        required
        value={time}
        onChange={event => setTime(event.target.value)}
      />
      {today !== realDate && (
        <p className={styles.ended}>
          These books {today < realDate ? 'end' : 'begin'} on {slashedDate(today)}: today's work belongs in
          another year.
        </p>
      )}
      <div className={styles.buttons}>
        <Button type="submit" look="primary">
          Set
        </Button>
        {differs && (
          <Button onClick={goBack}>Back to {today === realDate ? 'now' : slashedDate(today)}</Button>
        )}
        {today !== realDate && <Button onClick={openOther}>Open another year</Button>}
        <span className={styles.help}>
          <ContextHelp label="Working date help">
            <Help />
          </ContextHelp>
        </span>
      </div>
    </form>
  );
}

function Help() {
  return (
    <>
      <p>
        New bills, notes, vouchers and stock entries are dated on the working date, and a supplier's bill or a
        received note is taken into the books on it. Reports count today from it. Documents keep no time;
        report prints show the real time they were printed.
      </p>
      <p>
        Set an earlier date, and a time if needed, to enter back-dated work: the clock runs on from the time
        set. It applies to this window, stays inside the financial year, and goes back to now when the
        computer's date changes or the clock runs past the end of the day set.
      </p>
      <p>
        Open this with {keyText('workingDate')} anywhere, or click the clock. Enter moves from the date to the
        time, and Enter on the time sets both.
      </p>
    </>
  );
}

function weekday(date: string): string {
  const moment = new Date(`${date}T00:00`);
  return Number.isNaN(moment.getTime()) ? '' : moment.toLocaleDateString('en-IN', { weekday: 'short' });
}
