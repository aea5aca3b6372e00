import { type FormEvent, type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { keepsNames } from '~/kit/choose/unchosen-names';
import { usePausedFields } from '~/kit/form/paused-fields';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { KeyedText } from '~/kit/keyboard/key-hint';
import { focusLateStart, focusMainStart } from '~/kit/keyboard/screen-start';
import { useAwaitedLists } from '~/kit/screen/awaited-lists';
import { ErrorLine } from '~/kit/screen/error-line';
import { useFootHeight } from '~/kit/screen/foot-height';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { OutsideYear } from '~/stores/outside-year';
import styles from './entry-frame.module.css';
import { GOES_ON } from './typed-behind';
import type { EntrySaving } from './use-entry-save';

interface EntryFrameProps {
  saving: EntrySaving;
  /** The lists that are chosen from haven't come yet: until then nobody can type. */
  loading: boolean;
  /** Why these lists can't be read: without them an entry can't be typed at all. */
  loadError: Error | null;
  /** Notes that something was typed into the form. */
  markTouched: () => void;
  /** A saved document is changed, and not a new one typed. */
  edited?: boolean;
  title: string;
  /** The number of the document, or the next one that a new entry gets. */
  number?: { text: string; meaning: string } | undefined;
  help: ReactNode;
  /** `DocTag`s of what follows from the entry by itself. */
  tags: ReactNode;
  /** Sentences that keep nobody from saving, under the name of what they are about. */
  notices: Readonly<Record<string, readonly string[]>>;
  totals: ReactNode;
  /** The `EntryControls`. */
  controls: ReactNode;
  /** The header and the lines. */
  children: ReactNode;
}

/** The form in which a document is typed: its title, its fields, what is wrong with it, its totals and the way out. */
export function EntryFrame(props: EntryFrameProps) {
  const { saving, loading, edited = false, notices } = props;
  const { submitting, submit, problems, isUnseen } = saving;
  const { loadError, askAgain } = useAwaitedLists(!loading, props.loadError);
  const hasFailed = loadError !== null;
  const readOnly = isReadOnlyRuntime(useRuntime());
  useEffect(() => {
    // The entry before this one was saved or put aside, perhaps while there was no field to focus.
    if (!hasFailed && !readOnly && !focusedElement()) focusMainStart();
  }, [hasFailed, readOnly]);
  useEffect(() => {
    // Where an edit begins nobody can type before the lists have come.
    if (edited && !loading && !hasFailed && !readOnly) focusLateStart();
  }, [edited, loading, hasFailed, readOnly]);
  usePausedFields(readOnly && !loading && !hasFailed, submitting);
  if (loadError) return <ErrorLine error={loadError} onRetry={askAgain} />;
  const save = (event: FormEvent) => {
    event.preventDefault();
    void submit();
  };
  const pressKey = (event: KeyboardEvent<HTMLFormElement>) => {
    if (!event.defaultPrevented) handleFormKeyDown(event);
  };
  return (
    <form
      {...keepsNames}
      data-filled-in=""
      autoComplete="off"
      // The books' own checks say more than the browser's.
      noValidate
      aria-busy={submitting}
      className={styles.entry}
      onSubmit={save}
      // The mark is set in the same drawing as the field's own change: a save key may follow at once.
      onChange={props.markTouched}
      onKeyDown={pressKey}
    >
      <TitleRow {...props} />
      <OutsideYear isEntry />
      <fieldset
        disabled={submitting || readOnly}
        data-edited={edited && !loading ? '' : undefined}
        className={styles.fields}
      >
        {props.children}
      </fieldset>
      {Object.entries(notices).map(([label, sentences]) => (
        <Messages key={label} label={label} role="status" sentences={sentences} />
      ))}
      <Foot>
        <Messages role="alert" sentences={problems} hint={isUnseen ? GOES_ON : ''} />
        {props.totals}
        {props.controls}
      </Foot>
    </form>
  );
}

function Foot({ children }: { children: ReactNode }) {
  const foot = useRef<HTMLDivElement>(null);
  useFootHeight(foot);
  return (
    <div ref={foot} className={styles.foot}>
      {children}
    </div>
  );
}

function TitleRow({ title, number, help, tags }: EntryFrameProps) {
  return (
    <>
      <PageTitle title={title} />
      <WorkbenchHeader
        title={title}
        // A saved document begins here: Enter leads into it as it leads from field to field.
        heading={{ 'data-enter-advance': '' }}
        beside={
          <>
            {number?.text && (
              <span className={styles.number} title={number.meaning}>
                No. <b>{number.text}</b>
              </span>
            )}
            {help}
          </>
        }
      >
        <span aria-live="polite" className={styles.tags}>
          {tags}
        </span>
      </WorkbenchHeader>
    </>
  );
}

const MOST_SHOWN = 3;

interface MessagesProps {
  role: 'alert' | 'status';
  label?: string;
  sentences: readonly string[];
  /** What to do now. */
  hint?: string;
}

function Messages({ role, label, sentences, hint }: MessagesProps) {
  if (!sentences.length) return null;
  const more = sentences.length - MOST_SHOWN;
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles take a name.
    <div role={role} aria-label={label} className={styles.messages}>
      {sentences.slice(0, MOST_SHOWN).map(sentence => (
        <p key={sentence}>
          <KeyedText>{sentence}</KeyedText>
        </p>
      ))}
      {more > 0 && <p>…and {more} more.</p>}
      {hint && <p>{hint}</p>}
    </div>
  );
}
