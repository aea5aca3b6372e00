/*
 * Lists links to the reports of the catalog and narrows them by typed text and by category. The
 * catalog is flattened once, when the module loads; the two filters, which are local state, then
 * reduce it to the rows in shown. Those rows feed the count, the note, the list and the jump by
 * Enter, so they stay in step with each other.
 */
import { Link } from '@tanstack/react-router';
import { counted } from '@zarvo/values/format';
import { type KeyboardEvent, useMemo, useRef, useState } from 'react';
import { bestMatch } from '~/kit/choose/best-match';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { Button } from '~/kit/fields/button';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { isOpenKey } from '~/kit/keyboard/key-event';
import { SimilarNote } from '~/kit/report/similar-note';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { reportCatalog } from '~/runtime/menu/report-catalog';
import { PageTitle } from '~/runtime/page-title';
import styles from './screen.module.css';

const HELP =
  'Find a report by name or category. Press Enter in Find report to move to the first match. Each report provides its available dates, print and export controls.';

/**
 * Each row carries the title of its category, which the filter compares and the text search reads
 * as well.
 */
const REPORTS = reportCatalog.flatMap(category =>
  category.reports.map(({ title, to }) => ({ title, to, category: category.title })),
);
/**
 * Finds by title and category, whereas Enter ranks the rows found by title alone.
 */
const matcher = rowMatcher(({ title, category }: (typeof REPORTS)[number]) => [title, category]);
/**
 * The empty value is falsy, so the filter in shown lets every category through.
 */
const CATEGORIES = [
  { value: '', label: 'All categories' },
  ...reportCatalog.map(({ title }) => ({ value: title, label: title })),
];

export function Screen() {
  return (
    <>
      <PageTitle title="Reports" />
      <WorkbenchHeader title="Reports" help={HELP} />
      <ReportFinder />
    </>
  );
}

function ReportFinder() {
  const [find, setFind] = useState('');
  const [category, setCategory] = useState('');
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLUListElement>(null);
  // Both conditions must hold. Filtering keeps the order of the catalog, on which the jump by
  // Enter relies.
  const shown = useMemo(() => {
    const ofCategory = REPORTS.filter(report => !category || report.category === category);
    return ofCategory.filter(matcher(find));
  }, [find, category]);

  // The button that was pressed goes away once the filters are empty, so the focus is moved to the
  // field rather than lost with it.
  const showAll = () => {
    setFind('');
    setCategory('');
    field.current?.focus();
  };
  const pressKey = (event: KeyboardEvent) => {
    // Returning before preventDefault leaves combinations with Alt, Ctrl or Meta to the browser,
    // and a held key doesn't act again and again.
    if (!isOpenKey(event) || event.altKey || event.ctrlKey || event.metaKey || event.repeat) return;
    if (event.key === 'Enter') {
      // With no match the list isn't drawn and the ref is null; the empty array then gives no link
      // to focus.
      const links = list.current?.querySelectorAll('a') ?? [];
      // The index of a row in shown is used as the index of a link, so each row must draw exactly
      // one link, in the same order. Blank text takes the first.
      links[find.trim() ? bestMatch(shown, find, ({ title }) => [title]) : 0]?.focus();
    } else if (event.key === 'Escape') setFind('');
    else return;
    event.preventDefault();
  };
  return (
    <div className={styles.finder}>
      <div className={styles.choices}>
        <TextField
          ref={field}
          type="search"
          id="report-search"
          label="Find report"
          fieldWidth="20rem"
          placeholder="Name or category"
          data-autofocus=""
          value={find}
          onChange={event => setFind(event.target.value)}
          onKeyDown={pressKey}
        />
        <SelectField
          id="report-category"
          label="Category"
          fieldWidth="16rem"
          value={category}
          options={CATEGORIES}
          onValueChange={setCategory}
        />
        {(find || category) && (
          <Button size="small" onClick={showAll}>
            Clear filters
          </Button>
        )}
        <span role="status" aria-atomic="true">
          {counted(shown.length, 'report')}
        </span>
        <SimilarNote things="reports" rows={shown} find={find} />
      </div>
      {shown.length > 0 ? (
        <ul ref={list} aria-label="Reports" className={styles.reports}>
          {shown.map(report => (
            <li key={`${report.to} ${report.title}`}>
              <Link to={report.to} className={styles.report}>
                <span>{report.title}</span>
                <span className={styles.category}>{report.category.replace(/ Reports$/, '')}</span>
              </Link>
            </li>
          ))}
        </ul>
      ) : (
        <p role="status" className={styles.none}>
          No reports match.{' '}
          <Button size="small" onClick={showAll}>
            Show all reports
          </Button>
        </p>
      )}
    </div>
  );
}
