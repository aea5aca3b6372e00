/*
 * Puts the platform's popover into the kit's look and replaces its handling of the focus.
 * `PopoverContent` places the popup in a portal; `focusInPopup` moves the focus in when it opens,
 * and `PopupFocus` gives it back when it closes.
 */
import { Popover as Platform } from '@base-ui/react/popover';
import type { ComponentProps } from 'react';
import { classNames } from '../theme/class-names';
import styles from './popover.module.css';
import { type FinalFocus, focusInPopup, PopupFocus } from './popup-focus';

/** Takes `open`, `onOpenChange` and `triggerId`. */
export const Popover = Platform.Root;
export const PopoverTrigger = Platform.Trigger;
export const PopoverClose = Platform.Close;

type Placement = Pick<
  ComponentProps<typeof Platform.Positioner>,
  'align' | 'alignOffset' | 'side' | 'sideOffset' | 'anchor'
>;

/**
 * `className` is narrowed to a string, since it is joined with the popup's own class.
 */
interface PopoverContentProps
  extends Omit<ComponentProps<typeof Platform.Popup>, 'initialFocus' | 'finalFocus' | 'className'>,
    Placement {
  /** False leaves the focus where it is when the popover opens. */
  initialFocus?: false;
  finalFocus?: FinalFocus | undefined;
  className?: string | undefined;
}

export function PopoverContent(props: PopoverContentProps) {
  const { align = 'center', alignOffset = 0, side = 'bottom', sideOffset = 4, anchor, ...popup } = props;
  // `??` lets a caller's `false` through to the platform. `finalFocus` goes to `PopupFocus` alone,
  // which must stay a direct child of the popup because it watches its parent element.
  // `focusInPopup` finds the popup by the ending `-content` of its `data-slot`.
  const { initialFocus, finalFocus, className, children, ...rest } = popup;
  return (
    <Platform.Portal>
      <Platform.Positioner
        align={align}
        alignOffset={alignOffset}
        side={side}
        sideOffset={sideOffset}
        anchor={anchor}
        className={styles.layer ?? ''}
      >
        <Platform.Popup
          data-slot="popover-content"
          className={classNames(styles.popup, className)}
          {...rest}
          initialFocus={initialFocus ?? (openedBy => focusInPopup(undefined, openedBy))}
          finalFocus={false}
        >
          <PopupFocus finalFocus={finalFocus} />
          {children}
        </Platform.Popup>
      </Platform.Positioner>
    </Platform.Portal>
  );
}
