/*
 * Draws the kit's button and hands out the same classes for links that should look like one.
 */
import type { ComponentProps } from 'react';
import { classNames } from '../theme/class-names';
import styles from './button.module.css';

export type ButtonLook = 'primary' | 'outline' | 'quiet' | 'destructive' | 'link';

interface ButtonProps extends ComponentProps<'button'> {
  look?: ButtonLook;
  size?: 'normal' | 'small' | 'icon';
}

export function Button({ look = 'outline', size = 'normal', className, ...rest }: ButtonProps) {
  // Inside a form, a button without a type would submit it, so submitting takes an explicit `type`
  // from the caller, which wins.
  return <button type="button" className={buttonClass(look, size, className)} {...rest} />;
}

/** The classes by which a link looks like a button. */
export function buttonClass(
  look: ButtonLook = 'outline',
  size: ButtonProps['size'] = 'normal',
  more?: string,
) {
  return classNames(styles.button, styles[look], styles[size], more);
}
