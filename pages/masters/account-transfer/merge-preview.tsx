/*
 * Shows a merge preview as a table that sets the removed account, the kept one and the result side
 * by side, with a list of what moves below it. The rows and texts come ready from the model; here
 * they are only laid out.
 */
import type { AccountMergePreview } from '@zarvo/native-contract/books/accounts/account-merge';
import { mergeCountLines, mergeRows } from './model';
import styles from './screen.module.css';

export function MergePreview({ preview }: { preview: AccountMergePreview }) {
  // Counts of zero are left out already, so an empty list means that nothing moves, and a sentence
  // takes the place of the list.
  const counts = mergeCountLines(preview);
  return (
    <section aria-label="What the merge moves" className={styles.preview}>
      <h2>What the merge moves</h2>
      <table>
        <thead>
          <tr>
            <td />
            <th scope="col">Removed</th>
            <th scope="col">Kept</th>
            <th scope="col">After the merge</th>
          </tr>
        </thead>
        <tbody>
          {mergeRows(preview).map(({ label, removed, kept, after, figure }) => {
            // Only the rows of amounts get the style for figures; names and types stay plain text.
            const look = figure ? styles.figure : undefined;
            return (
              <tr key={label}>
                <th scope="row">{label}</th>
                <td className={look}>{removed}</td>
                <td className={look}>{kept}</td>
                <td className={look}>{after}</td>
              </tr>
            );
          })}
        </tbody>
      </table>
      {counts.length ? (
        <dl className={styles.counts}>
          {counts.map(({ label, text }) => (
            <div key={label} style={{ display: 'contents' }}>
              <dt>{label}</dt>
              <dd>{text}</dd>
            </div>
          ))}
        </dl>
      ) : (
        <p>The removed account has nothing recorded.</p>
      )}
    </section>
  );
}
