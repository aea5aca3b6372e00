import type { ReactNode } from 'react';
import { ContextHelp } from '../fields/context-help';
import styles from './workbench-header.module.css';

interface WorkbenchHeaderProps {
  title: string;
  help?: ReactNode;
  /** The screen's tools. */
  children?: ReactNode;
}

/** The title band at the top of a screen. */
export function WorkbenchHeader({ title, help, children }: WorkbenchHeaderProps) {
  return (
    <header className={styles.band}>
      <div className={styles.heading}>
        <h1 data-page-heading="" tabIndex={-1}>
          {title}
        </h1>
        {help && <ContextHelp label={`Help with ${title}`}>{help}</ContextHelp>}
      </div>
      {children && <div className={styles.tools}>{children}</div>}
    </header>
  );
}
