import type { ComponentProps, ReactNode } from 'react';
import { ContextHelp } from '../fields/context-help';
import styles from './workbench-header.module.css';

interface WorkbenchHeaderProps {
  title: string;
  help?: ReactNode;
  /** What stands beside the title, such as a number. */
  beside?: ReactNode;
  /** For a heading that takes keys itself, or that a tab is to be named otherwise than. */
  heading?: ComponentProps<'h1'> & { 'data-enter-advance'?: string; 'data-page-heading'?: string };
  /** The screen's tools. */
  children?: ReactNode;
}

/** The title band at the top of a screen. */
export function WorkbenchHeader({ title, help, beside, heading, children }: WorkbenchHeaderProps) {
  return (
    <header className={styles.band}>
      <div className={styles.heading}>
        <h1 data-page-heading="" tabIndex={-1} {...heading}>
          {title}
        </h1>
        {beside}
        {help && <ContextHelp label={`Help with ${title}`}>{help}</ContextHelp>}
      </div>
      {children && <div className={styles.tools}>{children}</div>}
    </header>
  );
}
