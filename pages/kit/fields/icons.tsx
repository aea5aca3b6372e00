/*
 * Each icon hands its shapes to `Icon`, which draws the `svg` frame around them, so that stroke,
 * caps and scale are set in one place. The shapes carry no style of their own and are given in
 * grid units. The `svg` is hidden from screen readers, so a button that shows nothing but an icon
 * needs a name of its own.
 */
import type { ReactNode } from 'react';
import styles from './icons.module.css';

// Line icons on a 16 by 16 grid that take the colour and the size of the text around them.

export function Icon({ children }: { children: ReactNode }) {
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 16 16"
      width="1em"
      height="1em"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={styles.icon}
    >
      {children}
    </svg>
  );
}

export const CloseIcon = () => (
  <Icon>
    <path d="m4 4 8 8m0-8-8 8" />
  </Icon>
);

export const SearchIcon = () => (
  <Icon>
    <circle cx="7" cy="7" r="4.25" />
    <path d="m10.25 10.25 3.25 3.25" />
  </Icon>
);

export const CheckIcon = () => (
  <Icon>
    <path d="m3 8.5 3.25 3.25L13 5" />
  </Icon>
);

export const ChoicesIcon = () => (
  <Icon>
    <path d="m5 6 3-3 3 3M5 10l3 3 3-3" />
  </Icon>
);

export const DownIcon = () => (
  <Icon>
    <path d="m4 6 4 4 4-4" />
  </Icon>
);

/**
 * The last stroke, `v.01`, is almost without length: its round caps make it the dot of the
 * question mark.
 */
export const HelpIcon = () => (
  <Icon>
    <circle cx="8" cy="8" r="6.25" />
    <path d="M6.25 6.25a1.8 1.8 0 1 1 2.6 1.6c-.6.3-.85.65-.85 1.25M8 11.5v.01" />
  </Icon>
);

export const CalendarIcon = () => (
  <Icon>
    <path d="M2.5 4h11v9.5h-11zM2.5 7h11M5.25 2.25V4.5M10.75 2.25V4.5" />
  </Icon>
);

export const BackIcon = () => (
  <Icon>
    <path d="M13 8H3.5M7 4 3 8l4 4" />
  </Icon>
);

export const ForwardIcon = () => (
  <Icon>
    <path d="M3 8h9.5M9 4l4 4-4 4" />
  </Icon>
);

export const ReloadIcon = () => (
  <Icon>
    <path d="M13 8a5 5 0 1 1-1.5-3.55L13 6M13 2.75V6H9.75" />
  </Icon>
);

export const PlusIcon = () => (
  <Icon>
    <path d="M8 3v10M3 8h10" />
  </Icon>
);

export const ReopenIcon = () => (
  <Icon>
    <path d="M3 6.5h6.75a3.25 3.25 0 0 1 0 6.5H6M5.75 3.75 3 6.5l2.75 2.75" />
  </Icon>
);

export const WarningIcon = () => (
  <Icon>
    <path d="M8 2.5 14.25 13.5H1.75ZM8 6.5v3.25m0 1.75v.01" />
  </Icon>
);

export const MenuIcon = () => (
  <Icon>
    <path d="M2.5 4h11M2.5 8h11M2.5 12h11" />
  </Icon>
);

/**
 * `z` takes the pen back to the start of its square, so the moves count from corner to corner:
 * 2.5,2.5, then 9.5,2.5, then 2.5,9.5, then 9.5,9.5.
 */
export const QrIcon = () => (
  <Icon>
    <path d="M2.5 2.5h4v4h-4zm7 0h4v4h-4zm-7 7h4v4h-4zm7 0h1.5v1.5m2.5-1.5v.01m0 3.99h-1.5m-2.5 0v-.01" />
  </Icon>
);
