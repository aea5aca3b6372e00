import { Menu } from '@base-ui/react/menu';
import type { ComponentProps } from 'react';
import { CheckIcon } from '../fields/icons';
import { PopupFocus } from '../fields/popup-focus';
import { classNames } from '../theme/class-names';
import styles from './dropdown-menu.module.css';

// The platform's menu in the house's look.

export const DropdownMenu = Menu.Root;
export const DropdownMenuTrigger = Menu.Trigger;
export const DropdownMenuRadioGroup = Menu.RadioGroup;

const MENU_GAP_PX = 4;

interface DropdownMenuContentProps extends Omit<ComponentProps<typeof Menu.Popup>, 'className'> {
  align?: 'start' | 'center' | 'end';
  side?: 'top' | 'bottom';
  className?: string | undefined;
}

export function DropdownMenuContent(props: DropdownMenuContentProps) {
  const { align = 'start', side = 'bottom', className, children, ...rest } = props;
  return (
    <Menu.Portal>
      <Menu.Positioner className={styles.layer ?? ''} align={align} side={side} sideOffset={MENU_GAP_PX}>
        <Menu.Popup className={classNames(styles.menu, className)} {...rest} finalFocus={false}>
          <PopupFocus />
          {children}
        </Menu.Popup>
      </Menu.Positioner>
    </Menu.Portal>
  );
}

interface ItemLook {
  variant?: 'default' | 'destructive';
  /** The text lines up with that of checked items. */
  inset?: boolean;
  className?: string | undefined;
}

export function DropdownMenuItem(props: Omit<ComponentProps<typeof Menu.Item>, 'className'> & ItemLook) {
  const { variant, inset, className, ...rest } = props;
  return (
    <Menu.Item
      className={classNames(
        styles.item,
        variant === 'destructive' && styles.destructive,
        inset && styles.inset,
        className,
      )}
      {...rest}
    />
  );
}

export function DropdownMenuCheckboxItem({ children, ...rest }: ComponentProps<typeof Menu.CheckboxItem>) {
  return (
    <Menu.CheckboxItem className={styles.item ?? ''} {...rest}>
      {children}
      <Menu.CheckboxItemIndicator className={styles.check ?? ''}>
        <CheckIcon />
      </Menu.CheckboxItemIndicator>
    </Menu.CheckboxItem>
  );
}

export function DropdownMenuRadioItem({ children, ...rest }: ComponentProps<typeof Menu.RadioItem>) {
  return (
    <Menu.RadioItem className={styles.item ?? ''} {...rest}>
      {children}
      <Menu.RadioItemIndicator className={styles.check ?? ''}>
        <CheckIcon />
      </Menu.RadioItemIndicator>
    </Menu.RadioItem>
  );
}

export function DropdownMenuLabel({
  inset,
  className,
  ...rest
}: ComponentProps<'div'> & { inset?: boolean }) {
  return <div className={classNames(styles.label, inset && styles.inset, className)} {...rest} />;
}

export function DropdownMenuSeparator() {
  return <Menu.Separator className={styles.separator ?? ''} />;
}

/** The key of an item, at its end. */
export function DropdownMenuShortcut(props: ComponentProps<'span'>) {
  return <span className={styles.shortcut} {...props} />;
}
