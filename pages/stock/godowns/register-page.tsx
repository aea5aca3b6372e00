/*
 * Shows and saves the register page of one item. `RegisterPage` draws the choices and, once an
 * item is chosen, a form for it. The form finds the page in the loaded item list, keeps typed text
 * apart from it until that is saved, and moves the focus when the list has arrived.
 */
import { useQuery } from '@tanstack/react-query';
import { saveRegisterPage } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { useEffect, useState } from 'react';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm } from '~/kit/form/entry-form';
import { formKeyDownWithLast } from '~/kit/keyboard/enter-navigation';
import { useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { focusLateStart } from '~/kit/keyboard/screen-start';
import { KeyLegend } from '~/kit/legend/key-legend';
import { ErrorLine } from '~/kit/screen/error-line';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { toast } from '~/kit/toast/toast';
import { callBooks } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { itemMastersQuery } from '../stock-queries';
import styles from './godowns.module.css';
import { ITEM_ID, PoolChoices, type PoolViewProps } from './pool-choices';
import { chooseItemText, HELP, TITLE } from './pool-frame';

/**
 * `intoPage` and the focus effect both find the field by this id, so it has to stay on the input.
 */
const PAGE_ID = 'register-page';
/** Enter leads from the item to its page. */
const intoPage = formKeyDownWithLast(() => document.getElementById(PAGE_ID));

/** The choices of the address that the typed page is about: another item has another page. */
const CHOICES = ['view', 'product'];

/** An item's page in the statutory registers. */
export function RegisterPage({ search, patch }: PoolViewProps) {
  const { product } = search;
  // The form is keyed by the product, so another item starts with a fresh one. Without the key,
  // text typed for one item could be saved to the next.
  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={HELP} />
      <form
        aria-label="Stock pool choices"
        data-focus-region="filters"
        className={styles.choices}
        onKeyDown={intoPage}
        onSubmit={event => event.preventDefault()}
      >
        <PoolChoices search={search} patch={patch} />
      </form>
      {product ? (
        <RegisterPageForm key={product} product={product} />
      ) : (
        <p className={styles.empty}>{chooseItemText(search)}</p>
      )}
      <KeyLegend keys={['next', 'save', 'back']} />
    </>
  );
}

function RegisterPageForm({ product }: { product: string }) {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: items, isPending, error, refetch } = useQuery(itemMastersQuery);
  // Keys wait for the item's name: before it stands there, Enter opens the list in place of leading on to the page.
  useKeysAhead(!isPending);
  // The effect depends on this flag and not on `items`: a refetch that brings a new list must not
  // move the focus while someone is typing.
  const isLoaded = items !== undefined;
  useEffect(() => {
    if (!isLoaded) return;
    // The page's field stands only now. Whoever has just chosen the item goes on there.
    const field = document.activeElement?.id === ITEM_ID && document.getElementById(PAGE_ID);
    if (field) focusAndSelect(field);
    else focusLateStart();
  }, [isLoaded]);
  // Empty while the list is loading, and also when the product isn't in it.
  const page = items?.find(({ id }) => id === product)?.register_page ?? '';
  // Null means that nothing was typed, an empty string that the field was cleared. `canSave` tests
  // for null alone, so a cleared page can be saved too.
  const [typed, setTyped] = useState<string | null>(null);
  /** The page that stood in the field before it was typed over. */
  const [seen, setSeen] = useState('');
  const save = async (withOwnChanges: WithOwnChanges) => {
    // Hands over the page as loaded now, the page as typed and the page seen when typing began. If
    // the user types 15 over 12 and a refetch meanwhile brings 14, these are 14, 15 and 12, which
    // tells the user's own change from one made elsewhere.
    const body = withOwnChanges(
      { register_page: page },
      { register_page: (typed ?? '').trim() },
      { register_page: seen },
    );
    await callBooks(saveRegisterPage, { parameters: { id: product }, body });
    toast.success('Register page saved');
    // Comes after the call, so that a failed save leaves the typed text in the field. Once it is
    // null, the field shows the page from the item list again.
    setTyped(null);
  };
  return (
    <>
      <ErrorLine error={error} onRetry={() => void refetch()} />
      <EntryForm
        label="Register page"
        readOnly={readOnly}
        canSave={typed !== null}
        onSave={save}
        values={typed}
        choices={CHOICES}
      >
        <div className={styles.page}>
          <TextField
            id={PAGE_ID}
            label="Register page"
            name="register_page"
            fieldWidth="16rem"
            maxLength={20}
            data-autofocus=""
            disabled={readOnly || !isLoaded}
            value={typed ?? page}
            onChange={({ target }) => {
              // Only the first change records the page. Doing so on later ones would replace it
              // with whatever a refetch had brought in the meantime.
              if (typed === null) setSeen(page);
              setTyped(target.value);
            }}
          />
          <span>The item's page in the fertilizer and stock registers (as 12 or Z-1).</span>
        </div>
      </EntryForm>
    </>
  );
}
