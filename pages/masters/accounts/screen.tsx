/*
 * Shows either the accounts list or the editor of account groups, as the view in the route's
 * search says. The select that changes the view is built once and handed to whichever branch is
 * drawn, so a change of view mounts a new select element. The switched flag remembers that the
 * change was made here and decides where the focus goes.
 */
import { useState } from 'react';
import { SelectField } from '~/kit/fields/select';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useSearchPatch } from '~/kit/report/report-search';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { keyText } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { AccountGroupEditor } from '../account-groups/account-group-editor';
import { AccountList } from './account-list';
import { parseAccountsSearch, AppAccountsIndexRoute as Route } from './route';
import styles from './screen.module.css';

const VIEWS = [
  { value: 'accounts', label: 'Accounts' },
  { value: 'groups', label: 'A/c groups' },
] as const;

/** The heads of account, or the groups that they are arranged in. */
export function Screen() {
  const { view } = Route.useSearch();
  const patch = useSearchPatch(parseAccountsSearch);
  const [switched, setSwitched] = useState(false);
  const viewField = (
    <SelectField
      id="accounts-view"
      label="Show"
      fieldWidth="11rem"
      // The other view brings a select of its own. It takes the focus, since whoever has just chosen the view stays
      // there.
      ref={switched ? focusAtOnce : undefined}
      options={VIEWS}
      value={view}
      onValueChange={next => {
        // Set before the patch, so that the flag is up when the other view mounts. On a first
        // visit it stays false: the select takes no focus, and the group editor is told to begin
        // at its search.
        setSwitched(true);
        void patch({ view: next });
      }}
    />
  );
  if (view === 'accounts') return <AccountList help={HELP} viewField={viewField} />;
  return (
    <>
      <PageTitle title="A/c Groups" />
      <WorkbenchHeader title="A/c Groups" help={HELP} />
      <form aria-label="Account choices" className={styles.choices}>
        {viewField}
      </form>
      <AccountGroupEditor beginsAtSearch={!switched} />
      <KeyLegend keys={['save', 'next', 'move', 'back']} />
    </>
  );
}

/**
 * React calls a ref with null when the element goes. The function stands outside the component to
 * stay the same on each render; a new one each time would be called again and pull the focus back.
 */
function focusAtOnce(select: HTMLSelectElement | null): void {
  select?.focus();
}

const HELP = (
  <>
    <p>
      Every account with its city, type, group, phone, GSTIN and balances. Type a name to jump to it or use
      Find; click a column title to sort. Enter opens the account, {keyText('new')} adds one,{' '}
      {keyText('print')} prints the list with the balances and {keyText('export')} exports it to Excel.
    </p>
    <p>Show A/c groups to arrange the groups the final accounts use.</p>
  </>
);
