/*
 * Tells why a screen that changes the books can't be used, and offers ways on to the reports and
 * the main menu. The runtime decides between two wordings, for an online snapshot and for a copy
 * on another device. The address decides whether a note about a kept draft is added.
 */
import { Link, useSearch } from '@tanstack/react-router';
import { buttonClass } from '~/kit/fields/button';
import { ContextHelp } from '~/kit/fields/context-help';
import { PageTitle } from '~/runtime/page-title';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from './read-only-notice.module.css';

/** Stands in the place of a screen that only changes the books while nothing may be changed. */
export function ReadOnlyNotice() {
  // Chooses heading and explanation together, so that the two can't contradict each other.
  const online = isSnapshotReadonly(useRuntime());
  // The notice can stand at different routes, so the search is read without tying it to one. A
  // draft named there brings up the note that the typed entry is kept.
  const { draft } = parseDraftSearch(useSearch({ strict: false }));
  const heading = online ? 'Read-only snapshot' : 'Read-only copy';
  // The heading has tabIndex -1, so code can give it the focus while the Tab key passes it by.
  return (
    <section className={styles.notice}>
      <PageTitle title={heading} />
      <div className={styles.heading}>
        <h1 data-page-heading="" tabIndex={-1}>
          {heading}
        </h1>
        <ContextHelp label="Why this screen is unavailable">
          <p>
            {online
              ? 'This screen changes accounting data and is unavailable in an online review.'
              : 'Entries are made on the main device, or through it while it is online. This copy is for reading the books.'}
          </p>
          <Link to="/reports">Open reports</Link>
        </ContextHelp>
      </div>
      {draft && (
        <p>The entry that you were typing is kept. It is here again as soon as these books can be edited.</p>
      )}
      <div className={styles.ways}>
        <Link to="/reports" className={buttonClass('primary')}>
          Open reports
        </Link>
        <Link to="/">Main menu</Link>
      </div>
    </section>
  );
}
