/*
 * Drives the date field in a real browser by keys and clicks, together with the form's Enter
 * handling and the page's keys. Most tests put the field between two plain inputs, type into it
 * and then read the stored date from an output, or check which element has the focus. The working
 * year and date are state outside the components, so a test that sets them has to put the year
 * back.
 */
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setWorkingDate, setWorkingYear } from '~/runtime/working-date';
import { handleFormKeyDown } from '../../keyboard/enter-navigation';
import { startPageKeys } from '../../keyboard/page-keys';
import '../../theme/tokens.css';
import { DateInput, type DateInputProps } from './date-input';

startPageKeys();

/**
 * `start` only seeds the state, while the other props go to the field after the defaults. The
 * output, found by its status role, shows what the field has handed over and not what is being
 * typed.
 */
function Form({ start = '', ...rest }: Partial<DateInputProps> & { start?: string }) {
  const [date, setDate] = useState(start);
  return (
    <main id="main-content" tabIndex={-1}>
      <form onKeyDown={handleFormKeyDown}>
        <input aria-label="Before" />
        <DateInput
          aria-label="Date"
          value={date}
          onChange={({ target }) => setDate(target.value)}
          {...rest}
        />
        <input aria-label="After" />
        <output>{date || 'none'}</output>
      </form>
    </main>
  );
}

/**
 * The field is entered by Tab from the input before it, since a click would already pick a part of
 * the date to edit.
 */
async function open(props: Parameters<typeof Form>[0] = {}) {
  const screen = await render(<Form {...props} />);
  screen.getByLabelText('Before').element().focus();
  await userEvent.keyboard('{Tab}');
  return { screen, date: screen.getByLabelText('Date'), stored: screen.getByRole('status') };
}

// Each row ends with Tab or Enter, and both must store the date and move on to the next input. In
// the first, 15 over 05-03-2024 replaces the day alone; in the sixth, one step up from 31 January
// carries into February.
test.each([
  ['day, then Tab; month and year stay', '2024-03-05', '15{Tab}', '2024-03-15'],
  ['separators out of habit', '2024-03-05', '5-3-24{Enter}', '2024-03-05'],
  ['a whole date without separators', '2024-03-05', '070424{Enter}', '2024-04-07'],
  ['an incomplete year, which gives the old date back', '2024-03-05', '{End}202{Tab}', '2024-03-05'],
  ['nothing any more', '2024-03-05', '{Backspace}{Tab}', 'none'],
  ['the next day', '2024-01-31', '{Home}{ArrowUp}{Enter}', '2024-02-01'],
  ['a word, whose digits are no date', '2024-03-05', 'cn/88{Tab}', '2024-03-05'],
  ['a date after a slip', '2024-03-05', 'x{Pause}7{Tab}', '2024-03-07'],
])('typing %s', async (_, start, keys, date) => {
  const { screen, stored } = await open({ start });
  await userEvent.keyboard(keys);
  await expect.element(stored).toHaveTextContent(date);
  await expect.element(screen.getByLabelText('After')).toHaveFocus();
});

// The bounds run from April 2025 to March 2026. 3006 can't take 2026 from the old value, as that
// June lies past the end, so it becomes 2025; with the year typed, the date is stored although it
// is outside.
test.each([
  ['no year: the one inside the bounds', '3006{Tab}', '2025-06-30'],
  ['its year, outside them, for the screen to judge', '30062026{Tab}', '2026-06-30'],
])('a bounded date is typed with %s', async (_, keys, date) => {
  const { stored } = await open({ start: '2026-03-31', min: '2025-04-01', max: '2026-03-31' });
  await userEvent.keyboard(keys);
  await expect.element(stored).toHaveTextContent(date);
});

// A day alone may go back into the month before, so 31 over 01-01-2027 is yesterday. With its
// month typed, or reached by a step, the date stays in January 2027 even though that lies ahead.
test.each([
  ['a day', '31{Tab}', '2026-12-31'],
  ['a day and its month', '3101{Tab}', '2027-01-31'],
  ['a day that is stepped to', '{Home}{ArrowUp}{Tab}', '2027-01-02'],
])('on the first of January, a document is dated with %s', async (_, keys, date) => {
  setWorkingYear('c1', '2026-04-01', '2027-03-31');
  setWorkingDate('2027-01-01');
  // Runs whether the test passes or fails, so the open year set here doesn't change how later
  // tests complete a date.
  onTestFinished(() => setWorkingYear('', '', ''));
  const { stored } = await open({ start: '2027-01-01', when: 'past' });
  await userEvent.keyboard(keys);
  await expect.element(stored).toHaveTextContent(date);
});

/** The address takes a choice a moment later, when the focus has gone on. */
function Month() {
  const [to, setTo] = useState('2025-04-30');
  // The wait puts the change after the key's own handling, so the second field has the focus
  // before its new value arrives.
  const moveTo = async (date: string) => {
    await Promise.resolve();
    setTo(date);
  };
  return (
    <form onKeyDown={handleFormKeyDown}>
      <DateInput aria-label="From" value="2025-04-01" onChange={() => void moveTo('2025-07-31')} />
      <DateInput aria-label="To" value={to} onChange={({ target }) => setTo(target.value)} />
      <button type="button">Go</button>
    </form>
  );
}

// Enter leads to the second field while it still holds 30-04-2025. Once 31-07-2025 has come in,
// typing must start again at the day, or the digits 15062025 would land in the wrong parts.
test('a date that the one before it has moved is typed over from its day', async () => {
  const screen = await render(<Month />);
  screen.getByRole('combobox', { name: 'From' }).element().focus();
  await userEvent.keyboard('01072025{Enter}');
  await expect.element(screen.getByRole('combobox', { name: 'To' })).toHaveValue('31-07-2025');
  await userEvent.keyboard('15062025{Enter}');
  await expect.element(screen.getByRole('combobox', { name: 'To' })).toHaveValue('15-06-2025');
});

// Backspace on a freshly entered field wipes the whole date, and leaving it then brings the old
// one back.
test('a required date cannot be emptied', async () => {
  const { stored } = await open({ start: '2024-03-05', required: true });
  await userEvent.keyboard('{Backspace}{Tab}');
  await expect.element(stored).toHaveTextContent('2024-03-05');
});

test('arrows leave the field until it is edited, and Escape ends that', async () => {
  const { screen, date } = await open({ start: '2024-03-05' });
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(screen.getByLabelText('After')).toHaveFocus();
  // End starts editing at the year, the arrow left goes to the month, and 7 makes it 07. Escape
  // keeps what was typed, and the next arrow leaves the field again.
  await userEvent.keyboard('{ArrowLeft}{End}{ArrowLeft}7{Escape}');
  await expect.element(date).toHaveValue('05-07-2024');
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(screen.getByLabelText('Before')).toHaveFocus();
});

test('a click edits the part that it hits', async () => {
  const { screen, stored } = await open({ start: '2024-03-05' });
  // The point is close to the left edge, over the day, so 12 leaves month and year alone.
  await userEvent.click(screen.getByLabelText('Date'), { position: { x: 4, y: 8 } });
  await userEvent.keyboard('12{Enter}');
  await expect.element(stored).toHaveTextContent('2024-03-12');
});

test('F2 opens the calendar on the chosen day, and the day taken there comes back to the field', async () => {
  const { screen, date, stored } = await open({ start: '2024-03-05', min: '2024-03-02' });
  await userEvent.keyboard('{F2}');
  const popup = screen.getByRole('dialog', { name: 'Choose a date' });
  await expect.element(popup).toBeVisible();
  await expect.element(popup.getByRole('button', { name: 'Tuesday, 5 March 2024' })).toHaveFocus();
  await expect.element(popup.getByRole('button', { name: 'Friday, 1 March 2024' })).toBeDisabled();
  // The arrow down goes one week on, from 5 to 12 March.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(stored).toHaveTextContent('2024-03-12');
  await expect.element(date).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('After')).toHaveFocus();
});

test('a calendar asked for while the one before still fades out has the keys', async () => {
  const { screen } = await open({ start: '2024-03-05' });
  const slow = document.createElement('style');
  // Stretches the fade so that the first calendar is still on the page when the second one opens.
  slow.textContent = '[data-slot=popover-content] { transition-duration: 10s !important; }';
  screen.container.append(slow);
  await userEvent.keyboard('{F2}');
  const day = screen.getByRole('button', { name: 'Tuesday, 5 March 2024' });
  await expect.element(day).toHaveFocus();
  // The second F2 comes right after Escape, without waiting for the popup to go; the new calendar
  // must take the focus by itself for the arrow to reach 6 March.
  await userEvent.keyboard('{Escape}{F2}');
  await expect.element(day).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}{Enter}');
  // Until the calendar has faded out, the page behind it has no roles.
  await expect.element(screen.getByText('2024-03-06')).toBeVisible();
});
