/*
 * Turns what is known about the directory, the running action, the chosen company and a reopening
 * into what the launcher shows: a heading, one status line and two flags. Everything here is
 * computed from the arguments, with no state kept between calls. `launcherState` settles first
 * whether something is opening, then looks for a problem, and takes the first status text that is
 * not empty. The helpers return an empty string when they have nothing to say, which lets the next
 * source speak.
 */
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import type { ActionState } from '../action-state';
import { noKeeperText } from '../main-device';
import type { DecisionInput, OpenDecision } from '../open-decision';
import { busyMessage, donePercent } from '../operation-text';
import { noCompanyText } from '../sign-in-need';
import type { StoreDirectory } from '../store-directory';
import { yearLabel } from '../years';
import type { Reopening } from './use-reopening';

interface LauncherFacts {
  directory: StoreDirectory;
  action: ActionState;
  /** The company that the launcher opens; null while there is none. */
  company: Company | null;
  reopening: Reopening | null;
  /** The launcher has tried to open the company by itself already. */
  attempted: boolean;
}

interface Company {
  input: DecisionInput;
  decision: OpenDecision;
}

/**
 * `failed` and `opening` are never both true: a problem counts as a failure only once nothing is
 * loading, busy, checking or about to open.
 */
interface LauncherState {
  heading: string;
  status: string;
  failed: boolean;
  opening: boolean;
}

/** Whether the year is only a copy to a browser, which has no books of its own: it is shown in the online edition. */
export function isBrowserCopy({ input, decision }: Company): boolean {
  return !input.native && decision.kind === 'open' && decision.readOnly;
}

export function launcherState(facts: LauncherFacts): LauncherState {
  const { directory, action, company, reopening, attempted } = facts;
  // Foretells the automatic opening. A browser copy is left out, and so is a company that has been
  // attempted, as otherwise the launcher would go on saying that it opens.
  const willOpen =
    company !== null && company.decision.kind === 'open' && !isBrowserCopy(company) && !attempted;
  // A directory error cancels only the foretold opening; work that is already under way still
  // counts.
  const opening =
    directory.loading ||
    action.busy !== '' ||
    reopening !== null ||
    (company?.input.checking ?? false) ||
    (willOpen && !directory.error);
  // With a company, a decision of 'none' is a problem only after checking has ended. Without one,
  // the need to sign in takes its place.
  const problem =
    action.error ||
    (company ? company.decision.kind === 'none' && !company.input.checking : directory.signInNeed);
  // The order of the status texts is their priority: a running action hides the loading text, and
  // a directory error hides the company's own status. “Opening…” comes last, for when an opening
  // is due and nothing else has a text.
  return {
    heading: company ? companyAndYear(company.input) : 'Zarvo',
    status:
      busyMessage(action.busy, action.progress) ||
      (directory.loading && 'Loading your companies…') ||
      (reopening && reopeningText(reopening)) ||
      directory.error ||
      (company
        ? companyStatus(directory, action, company)
        : action.error || noCompanyText(directory.signInNeed)) ||
      (opening && company ? `Opening ${companyAndYear(company.input)}…` : ''),
    failed: !opening && Boolean(problem || directory.error),
    opening,
  };
}

/**
 * Says that the desktop reopens the tabs, and how far it is where that is known. The steps of a usual start would only
 * flicker by.
 */
function reopeningText({ progress }: Reopening): string {
  return donePercent(progress) === null ? 'Reopening your tabs…' : busyMessage('reopen', progress);
}

function companyStatus(directory: StoreDirectory, action: ActionState, company: Company): string {
  const { input, decision } = company;
  const { store, checking } = input;
  // These texts come before the check for `checking`, so an action or registration error is not
  // hidden by a check that still runs.
  const known = offlineSentence(directory, company) || action.error || directory.registerError(store);
  if (known) return known;
  // The empty text makes the caller fall through to “Opening…”, because `checking` also sets
  // `opening`.
  if (checking) return directory.registering(store) ? 'Setting up this device…' : '';
  if (decision.kind === 'none') return decision.reason;
  return isBrowserCopy(company) ? browserCopySentence(store) : '';
}

function offlineSentence({ offline }: StoreDirectory, { input, decision }: Company): string {
  // A device that can open the books locally for editing does not need the internet, so it gets no
  // offline sentence.
  const editable = decision.kind === 'open' && decision.mode === 'local' && !decision.readOnly;
  if (!offline || editable || input.checking) return '';
  const { primary_label } = input.store.authority;
  const keeper = primary_label && ` (${primary_label})`;
  return `No internet. Only the main device${keeper} opens the books without it; try again when the internet is back.`;
}

function browserCopySentence({ authority }: ControlStore): string {
  const keeper = authority.primary_device_id
    ? `${authority.primary_label || 'The main device'} is offline.`
    : noKeeperText(authority);
  return `${keeper} Its latest backup opens read-only in Zarvo Online.`;
}

function companyAndYear({ store, ledger }: DecisionInput): string {
  // Without a ledger the heading is the trade name alone, with no trailing space.
  return [store.trade_name, ledger && yearLabel(ledger)].filter(Boolean).join(' ');
}
