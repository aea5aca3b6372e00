import { type ButtonLook, buttonClass } from '../fields/button';
import styles from './toolbar-button.module.css';

/** The compact look of buttons and links in a screen's header. */
export function toolbarButtonClass(look: ButtonLook = 'outline'): string {
  return buttonClass(look, 'small', styles.toolbar);
}
