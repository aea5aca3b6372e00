import { type ComponentProps, useId, useRef, useState } from 'react';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { workingDate } from '~/runtime/working-date';
import { hasModifier } from '../../keyboard/key-event';
import { classNames } from '../../theme/class-names';
import { FieldButton } from '../field-button';
import { useFieldControl } from '../field-control';
import { CalendarIcon } from '../icons';
import { Popover, PopoverContent } from '../popover';
import styles from './date-input.module.css';
import type { DatedWhen } from './typed-date';
import { useDateTyping } from './use-date-typing';

/** Like an input's change event, with the date as YYYY-MM-DD; empty for none. */
interface DateChange {
  readonly target: { readonly value: string };
}

/** Where the calendar can't be loaded, dates are still typed. */
const calendarPanel = new LaterPart(async () => (await import('./calendar-panel')).CalendarPanel);

export interface DateInputProps
  extends Omit<ComponentProps<'input'>, 'ref' | 'type' | 'value' | 'onChange' | 'min' | 'max'> {
  /** YYYY-MM-DD; empty for no date. */
  value?: string;
  onChange?: ((change: DateChange) => void) | undefined;
  /**
   * The first and the last day that the calendar offers. They also tell the year of a date typed without one, which
   * lies in the open year where they say nothing. A typed date outside them is passed on for the screen to judge.
   */
  min?: string | undefined;
  max?: string | undefined;
  /** Where a date typed without its year lies, if neither `min` and `max` nor the open year tell it. */
  when?: DatedWhen | undefined;
}

/** A date typed as 5, 0503 or 5-3-24, the rest taken from the value or the working date. */
export function DateInput(props: DateInputProps) {
  const field = useFieldControl();
  const { value = '', onChange, min = '', max = '', when, required = false, className, ...rest } = props;
  const input = useRef<HTMLInputElement>(null);
  const frame = useRef<HTMLSpanElement>(null);
  const popupId = useId();
  const [wanted, setOpen] = useState(false);
  const [openings, setOpenings] = useState(0);
  const Calendar = useLaterPart(calendarPanel);
  const open = wanted && Calendar !== null;
  const touch = useTouchMode();
  const editable = !props.disabled && !props.readOnly;
  const give = (date: string) => onChange?.({ target: { value: date } });
  const typing = useDateTyping(input, { value, required, editable, min, max, when, onDate: give });
  const { handlers } = typing;

  const openCalendar = () => {
    if (!editable) return;
    typing.commit();
    setOpenings(openings + 1);
    setOpen(true);
  };
  const choose = (date: string) => {
    typing.drop();
    setOpen(false);
    if (date !== value) give(date);
  };

  return (
    <span ref={frame} className={styles.frame}>
      <input
        placeholder="DD-MM-YYYY"
        {...field}
        {...rest}
        ref={input}
        type="text"
        data-date-field=""
        inputMode={touch ? 'none' : 'numeric'}
        autoComplete="off"
        spellCheck={false}
        required={required}
        role="combobox"
        aria-haspopup="dialog"
        aria-controls={open ? popupId : undefined}
        aria-expanded={open}
        className={classNames(field.className, className, editable && styles.withButton)}
        value={typing.text}
        onChange={handlers.onChange}
        onPaste={handlers.onPaste}
        onCut={handlers.onCut}
        onKeyDown={event => {
          const opens =
            (event.key === 'F2' && !hasModifier(event)) ||
            (event.key === 'ArrowDown' && event.altKey && !event.ctrlKey && !event.metaKey);
          if (opens) {
            event.preventDefault();
            openCalendar();
          }
          if (opens || !handlers.onKeyDown(event)) props.onKeyDown?.(event);
        }}
        onPointerDown={event => {
          handlers.onPointerDown(event);
          props.onPointerDown?.(event);
        }}
        onClick={event => {
          handlers.onClick(event);
          if (touch) openCalendar();
          props.onClick?.(event);
        }}
        onFocus={event => {
          handlers.onFocus();
          props.onFocus?.(event);
        }}
        onBlur={event => {
          if (!open) typing.commit();
          props.onBlur?.(event);
        }}
      />
      {editable && (
        <span className={styles.button} data-enter-skip="" data-nav-skip="">
          <FieldButton
            label="Choose from the calendar"
            title="Choose from the calendar (F2)"
            onClick={openCalendar}
          >
            <CalendarIcon />
          </FieldButton>
        </span>
      )}
      {Calendar && (
        <Popover open={open && editable} onOpenChange={setOpen}>
          <PopoverContent
            id={popupId}
            anchor={frame}
            align="end"
            aria-label="Choose a date"
            initialFocus={false}
            finalFocus={input}
            className={styles.popup}
          >
            {/* Each opening draws a new calendar, which takes the focus even while the one before still fades out. */}
            <Calendar
              key={openings}
              value={value}
              workingDate={workingDate()}
              min={min}
              max={max}
              required={required}
              onChoose={choose}
            />
          </PopoverContent>
        </Popover>
      )}
    </span>
  );
}
