/*
 * Shows on Home what the previous year's books have to tell: openings that differ from its closing
 * figures, notices, a single remark and unfinished entries. One query brings them all, and each
 * part is drawn only when it has something to say. Answering the question about openings and
 * dismissing the notices are changes to the books, after which the focus goes to the start of the
 * main area. A read-only runtime shows the same texts without the buttons.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import {
  followLastYear,
  forgetLastYearNotices,
  type LastYearState,
  readLastYear,
} from '@zarvo/native-contract/books/next-year/last-year';
import { counted, formatMoney } from '@zarvo/values/format';
import { draftTime, draftTitle } from '~/entry/draft-texts';
import { Button } from '~/kit/fields/button';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { ErrorLine } from '~/kit/screen/error-line';
import { booksChange, booksQuery } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from './last-year.module.css';

/**
 * Limits the rows of openings and of unfinished entries, each on its own. The rest are only
 * counted: 11 openings give 8 rows and "…and 3 more."
 */
const MOST_SHOWN = 8;

/** What last year's books have to tell this one: the screen has nothing of it on most days. */
export function LastYear() {
  // The answer never counts as fresh: no page of this year hears of what is saved in another.
  const { data } = useQuery({ ...booksQuery(readLastYear), staleTime: 0 });
  // Nothing is drawn while the first answer is on its way, nor when it fails: Home then goes
  // without this part and shows no error for it.
  if (!data) return null;
  // `notices` stay until the user dismisses them, while the single `notice` has no button and goes
  // when the answer no longer holds it.
  const { differences, notices, notice, unfinished } = data.data;
  return (
    <>
      {differences.length > 0 && <Differences {...data.data} />}
      {notices.length > 0 && <Notices notices={notices} />}
      {unfinished.length > 0 && <Unfinished {...data.data} />}
      {notice && (
        <section aria-label="Last year" className={styles.notice}>
          <p>{notice}</p>
        </section>
      )}
    </>
  );
}

/** Asks whether openings follow last year's books, once, in a year that was made before years followed each other. */
function Differences({ previous_year, differences }: LastYearState) {
  // Once the answer has been taken, this section goes, and the pressed button with it. Without a
  // new place the focus would be lost to keyboard users.
  const follow = useMutation({ ...booksChange(followLastYear), onSuccess: focusMainStart });
  const readOnly = isReadOnlyRuntime(useRuntime());
  // Returns the click handler and sends nothing itself, so it can be called while rendering. Both
  // buttons share one mutation, and each is disabled while either answer is under way.
  const answer = (given: 'yes' | 'no') => () => follow.mutate({ body: { answer: given } });
  return (
    <section aria-label="Openings" className={styles.notice}>
      <p>
        <strong>Last year has moved on.</strong> {counted(differences.length, 'opening')} of this year{' '}
        {differences.length === 1 ? 'is' : 'are'} not what {previous_year} closes with now. Taken over once,
        the openings follow late entries by themselves.
      </p>
      <table>
        <thead>
          <tr>
            <th>Opening</th>
            <th>This year</th>
            <th>{previous_year}</th>
          </tr>
        </thead>
        <tbody>
          {differences.slice(0, MOST_SHOWN).map(({ name, opening, closing }) => (
            <tr key={name}>
              <td>{name}</td>
              <td>{opening}</td>
              <td>{closing}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {differences.length > MOST_SHOWN && <p>…and {differences.length - MOST_SHOWN} more.</p>}
      <ErrorLine error={follow.error} />
      {!readOnly && (
        <p className={styles.ways}>
          <Button look="primary" disabled={follow.isPending} onClick={answer('yes')}>
            Take over what {previous_year} closes with
          </Button>
          <Button disabled={follow.isPending} onClick={answer('no')}>
            Leave these openings
          </Button>
        </p>
      )}
    </section>
  );
}

function Notices({ notices }: { notices: readonly string[] }) {
  // The request names no notice, so one press dismisses the whole list. That is why the list is
  // shown in full and not cut at MOST_SHOWN.
  const forget = useMutation({ ...booksChange(forgetLastYearNotices), onSuccess: focusMainStart });
  const readOnly = isReadOnlyRuntime(useRuntime());
  return (
    <section aria-label="From last year" className={styles.notice}>
      <p>
        <strong>Please look at what came over from last year.</strong>
      </p>
      <ul className={styles.notices}>
        {notices.map(notice => (
          <li key={notice}>{notice}</li>
        ))}
      </ul>
      <ErrorLine error={forget.error} />
      {!readOnly && (
        <p className={styles.ways}>
          <Button size="small" disabled={forget.isPending} onClick={() => forget.mutate({})}>
            I have read this
          </Button>
        </p>
      )}
    </section>
  );
}

function Unfinished({ previous_year, unfinished }: LastYearState) {
  // There is no button here, because the entries can only be finished in the year they belong to.
  // The filter drops empty parts, so an entry without a party reads as title, amount and time with
  // no stray comma.
  return (
    <section aria-label="Unfinished entries of last year" className={styles.notice}>
      <p>
        <strong>
          {previous_year} has {counted(unfinished.length, 'unfinished entry')}.
        </strong>{' '}
        Open that year with {keyText('company')}, then Drafts (1 Z), to save or delete{' '}
        {unfinished.length === 1 ? 'it' : 'them'}.
      </p>
      <ul>
        {unfinished.slice(0, MOST_SHOWN).map(draft => (
          <li key={draft.id}>
            {[draftTitle(draft), draft.party, formatMoney(draft.amount), draftTime(draft.updated)]
              .filter(Boolean)
              .join(', ')}
          </li>
        ))}
      </ul>
      {unfinished.length > MOST_SHOWN && <p>…and {unfinished.length - MOST_SHOWN} more.</p>}
    </section>
  );
}
