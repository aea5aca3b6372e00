import { Link } from '@tanstack/react-router';
import type { ReactNode } from 'react';
import { buttonClass } from '~/kit/fields/button';
import { WarningIcon } from '~/kit/fields/icons';
import { PageTitle } from '~/runtime/page-title';
import styles from './message-page.module.css';

interface MessagePageProps {
  heading: string;
  message: string;
  /** Something has failed, and the page isn't merely missing. */
  warning?: boolean;
  /** Further ways on, before the one to Home. */
  children?: ReactNode;
}

/** Stands in a screen's place when there is nothing else to show. */
export function MessagePage({ heading, message, warning = false, children }: MessagePageProps) {
  return (
    <section className={styles.page}>
      <PageTitle title={heading} />
      <h1>
        {warning && <WarningIcon />}
        {heading}
      </h1>
      <p role="alert">{message}</p>
      <div className={styles.ways}>
        {children}
        <Link to="/" className={buttonClass()}>
          Back to home
        </Link>
      </div>
    </section>
  );
}
