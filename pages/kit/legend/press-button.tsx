import type { ComponentProps } from 'react';
import { type KeyPress, letterPress, pressFor } from '~/runtime/keyboard/key-press';
import { dispatchPress } from '../keyboard/screen-keys';
import type { LegendItem } from './legend-items';

interface PressButtonProps extends ComponentProps<'button'> {
  press: KeyPress;
}

/** Presses a key for the pointer. The focus stays where it is, since that element gets the key. */
export function PressButton({ press, ...rest }: PressButtonProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      data-enter-skip=""
      onPointerDown={event => event.preventDefault()}
      onMouseDown={event => event.preventDefault()}
      onClick={() => dispatchPress(press)}
      {...rest}
    />
  );
}

/** The press that stands for an item of the legend; null when no single key does. */
export function pressOf({ job, letter }: LegendItem): KeyPress | null {
  return job ? pressFor(job) : letterPress(letter ?? '');
}
