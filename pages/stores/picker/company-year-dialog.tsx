/*
 * Lets the user pick a company and then one of its years, by keys, mouse or touch. The outer
 * dialog owns the refs for focus and closing; the chooser inside holds the step, the find text and
 * the selection through useCompanyYear. Keys pressed in either list first try to move the
 * selection, then to change the step, choose or show details. The dialog opens no books itself: it
 * reports the choice to its caller, which answers through the status and progress props.
 */
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '~/kit/fields/button';
import { Dialog, DialogClose, DialogContent, DialogTitle } from '~/kit/fields/dialog';
import { BackIcon, SearchIcon } from '~/kit/fields/icons';
import { KeyedText, KeyHint } from '~/kit/keyboard/key-hint';
import { SimilarNote } from '~/kit/report/similar-note';
import { classNames } from '~/kit/theme/class-names';
import { usePhoneLayout, useTouchMode } from '~/runtime/appearance/input-mode';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { OperationProgressBar } from '../operation-progress-bar';
import { CompaniesList } from './companies-list';
import styles from './company-year-dialog.module.css';
import { isListKey, listMove } from './list-move';
import { PickerHints } from './picker-hints';
import type { StoreChoice, YearChoice } from './store-rows';
import { useCompanyYear } from './use-company-year';
import { YearsList } from './years-list';

interface CompanyYearDialogProps {
  open: boolean;
  onClose: () => void;
  companies: readonly StoreChoice[];
  loading: boolean;
  emptyText: string;
  /**
   * Stands in the footer and also names the progress bar. With touch the footer, bar included, is
   * there only while this text isn't empty.
   */
  status: string;
  statusError: boolean;
  working: boolean;
  progress: OperationProgress | null;
  /**
   * Not called for the year that is open already, which just closes the dialog. A blocked year
   * does arrive here, so the caller has to handle it.
   */
  onChoose: (company: StoreChoice, year: YearChoice) => void;
  detailsLabel: string;
  /**
   * The year is undefined when the company has none selected.
   */
  onDetails: (company: StoreChoice, year: YearChoice | undefined) => void;
}

/** Fills the window with two lists: the companies and, beside them, the years of the selected one. */
export function CompanyYearDialog(props: CompanyYearDialogProps) {
  const { open, onClose } = props;
  const touch = useTouchMode();
  const popup = useRef<HTMLDivElement>(null);
  // Both refs are made here because the dialog needs them for its first focus and the chooser for
  // later moves.
  const findField = useRef<HTMLInputElement>(null);
  /** Does what Escape does before it closes the dialog; true when there was something. */
  const goBack = useRef<() => boolean>(() => false);
  return (
    <Dialog
      open={open}
      onOpenChange={(next, { reason }) => {
        // Escape closes only when there is no step left to take back. Any other way of closing,
        // such as the Close button, skips goBack and closes at once.
        if (!next && !(reason === 'escape-key' && goBack.current())) onClose();
      }}
    >
      <DialogContent
        ref={popup}
        tabIndex={-1}
        aria-label="Company and year"
        showCloseButton={false}
        initialFocus={touch ? popup : findField}
        className={styles.dialog ?? ''}
      >
        <Chooser {...props} touch={touch} popup={popup} findField={findField} goBack={goBack} />
      </DialogContent>
    </Dialog>
  );
}

interface ChooserProps extends CompanyYearDialogProps {
  touch: boolean;
  popup: RefObject<HTMLDivElement | null>;
  findField: RefObject<HTMLInputElement | null>;
  /**
   * Written by the chooser and called by the dialog, since the step and the find text that Escape
   * depends on live in the chooser.
   */
  goBack: RefObject<() => boolean>;
}

function Chooser(props: ChooserProps) {
  const { companies, loading, emptyText, detailsLabel, touch, popup, findField, goBack } = props;
  const choice = useCompanyYear(companies);
  // The company can stay selected while it is absent from the matching ones, so its years remain
  // on the page during a search without a match.
  const { step, find, matching, company, years, yearIndex, year } = choice;
  const phone = usePhoneLayout();
  const companiesList = useRef<HTMLDivElement>(null);
  const yearsList = useRef<HTMLDivElement>(null);

  // On a phone there is room for one list only: the years must be drawn before they can take the focus.
  const toYears = (next = company) => {
    if (!next) return;
    flushSync(() => {
      choice.selectCompany(next);
      choice.setStep('years');
    });
    yearsList.current?.focus();
  };
  // The step is set here because the popup, which takes the focus with touch, has no focus handler
  // to do it; the list and the find field have one.
  const toCompanies = () => {
    flushSync(() => choice.setStep('companies'));
    (touch ? popup : companiesList).current?.focus();
  };
  const clearFind = () => {
    choice.setFind('');
    findField.current?.focus();
  };
  // Without an argument this takes the selected year. A blocked year isn't stopped here, so that
  // the caller can say why it doesn't open.
  const choose = (chosen = year) => {
    if (!company || !chosen) return;
    if (chosen.here) props.onClose();
    else props.onChoose(company, chosen);
  };
  const showDetails = () => {
    if (company) props.onDetails(company, year);
  };
  // The order matters: with “ten” in the find field and the focus in the years, the first Escape
  // returns to the companies, the second clears the text, and the third gets false and closes the
  // dialog.
  const stepBack = () => {
    if (step === 'years') toCompanies();
    else if (find) clearFind();
    else return false;
    return true;
  };
  // Has no dependency list, so it runs after each render. Otherwise goBack would keep a stepBack
  // that sees an old step and find text.
  useLayoutEffect(() => {
    goBack.current = stepBack;
  });

  // Serves both the find field and the list. Keys that edit text or move the caret, such as
  // ArrowRight, Home and End, stay with the field; pressed in the list, letters and Backspace
  // change the find text instead.
  const pressInCompanies = (event: KeyboardEvent) => {
    if (!isListKey(event)) return;
    const inField = event.target === findField.current;
    // Is -1 when the find text hides the selected company.
    const place = company ? matching.indexOf(company) : 0;
    const target = listMove(event.key, place, matching.length, inField);
    // Compared with null because 0 is a valid target, the first row. Further down, a key name of
    // one character counts as text, which leaves out names such as Tab; the space is left out too.
    if (target !== null) choice.selectCompany(matching[target]);
    else if (event.key === 'Enter' || (event.key === 'ArrowRight' && !inField)) toYears();
    else if (matchesJob(event.nativeEvent, 'details')) showDetails();
    else if (inField) return;
    else if (event.key === 'Backspace') typeInFind(find.slice(0, -1));
    else if ([...event.key].length === 1 && event.key !== ' ') typeInFind(find + event.key);
    else return;
    // Reached only by keys that were handled. typeInFind moves the focus into the field during the
    // press, so without this the browser would enter the same letter there again, and Backspace
    // would delete two.
    event.preventDefault();
  };
  const typeInFind = (text: string) => {
    choice.setFind(text);
    findField.current?.focus();
  };
  // Letters do nothing here: the find text can be changed from the companies' side only.
  const pressInYears = (event: KeyboardEvent) => {
    if (!isListKey(event)) return;
    const target = listMove(event.key, yearIndex, years.length);
    if (target !== null) choice.selectYear(target);
    else if (event.key === 'Enter') choose();
    else if (event.key === 'ArrowLeft') toCompanies();
    else if (matchesJob(event.nativeEvent, 'details')) showDetails();
    else return;
    event.preventDefault();
  };

  return (
    <div className={styles.window} data-step={step}>
      <header className={styles.header}>
        <Button
          look="quiet"
          size="icon"
          aria-label="Back to companies"
          className={styles.back}
          onClick={toCompanies}
        >
          <BackIcon />
        </Button>
        <span className={styles.brand}>ZARVO</span>
        <DialogTitle className={styles.title}>
          <span className={styles.general}>Company and year</span>
          <span className={styles.chosen}>{company?.name}</span>
        </DialogTitle>
        <DialogClose render={<Button look="quiet" size="small" />}>
          Close <KeyHint job="back" />
        </DialogClose>
      </header>

      <section aria-label="Companies" className={styles.companies}>
        <label className={styles.find}>
          {phone ? <SearchIcon /> : <span>Find</span>}
          <input
            ref={findField}
            type="text"
            role="searchbox"
            aria-label="Find a company"
            placeholder="Name, place or GSTIN"
            autoComplete="off"
            autoCorrect="off"
            spellCheck={false}
            value={find}
            onChange={event => choice.setFind(event.target.value)}
            onFocus={() => choice.setStep('companies')}
            onKeyDown={pressInCompanies}
          />
        </label>
        <SimilarNote things="companies" rows={matching} find={find} />
        <CompaniesList
          listRef={companiesList}
          companies={matching}
          selected={company}
          emptyText={emptyMessage(loading, companies.length, emptyText, find)}
          phone={phone}
          onKeyDown={pressInCompanies}
          onFocus={() => choice.setStep('companies')}
          onSelect={row => {
            // A single tap goes on to the years, while a mouse click just selects and leaves the
            // focus on the list, where the arrow keys carry on.
            if (touch || phone) return toYears(row);
            choice.selectCompany(row);
            companiesList.current?.focus();
          }}
          onOpen={toYears}
        />
      </section>

      <section aria-label={company ? `Years of ${company.name}` : 'Years'} className={styles.years}>
        <div className={styles.head}>
          <strong className={styles.name}>{company?.name}</strong>
          <span>
            {company &&
              [company.place, company.gstin && `GSTIN ${company.gstin}`, company.keeper]
                .filter(Boolean)
                .join(' · ')}
          </span>
        </div>
        <YearsList
          listRef={yearsList}
          company={company}
          index={yearIndex}
          phone={phone}
          onKeyDown={pressInYears}
          onFocus={() => choice.setStep('years')}
          onSelect={index => {
            choice.selectYear(index);
            // The year is passed along because the selection made one line earlier shows up only
            // in the next render; choose() alone would still take the year selected before.
            if (touch || phone) choose(years[index]);
            else yearsList.current?.focus();
          }}
          onOpen={index => choose(years[index])}
        />
        <div className={styles.actions}>
          <Button look="primary" className={styles.open} disabled={!year} onClick={() => choose()}>
            {year?.here ? 'Keep open' : `Open ${year?.label ?? ''}`}{' '}
            <span className={step === 'companies' ? styles.elsewhere : undefined}>
              <KeyHint job="open" />
            </span>
          </Button>
          {company && (
            <Button onClick={showDetails}>
              {detailsLabel} <KeyHint job="details" />
            </Button>
          )}
        </div>
      </section>

      {(props.status || !touch) && (
        <footer className={styles.footer}>
          {props.working && (
            <OperationProgressBar
              progress={props.progress}
              label={props.status}
              className={styles.progress}
            />
          )}
          <p role="status" className={classNames(styles.status, props.statusError && styles.failure)}>
            <KeyedText>{props.status}</KeyedText>
          </p>
          {!touch && (
            <PickerHints
              step={step}
              finding={find !== ''}
              detailsLabel={detailsLabel}
              toYears={() => toYears()}
              toCompanies={toCompanies}
              choose={() => choose()}
              showDetails={showDetails}
              goBack={() => {
                // Does the same as Escape, including the close when nothing is left to take back.
                if (!stepBack()) props.onClose();
              }}
            />
          )}
        </footer>
      )}
    </div>
  );
}

/**
 * The count is that of all companies, not of the matches. With 3 companies and no match the find
 * text is to blame; with 0 it is the loading or the caller's text that explains the empty list.
 */
function emptyMessage(loading: boolean, count: number, emptyText: string, find: string): string {
  if (count) return `No company matches “${find}”.`;
  return loading ? 'Loading companies…' : emptyText;
}
