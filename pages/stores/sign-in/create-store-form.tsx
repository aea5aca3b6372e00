/*
 * Collects what a new company needs and sends it off, signing in as part of the same action. The
 * entry belongs to the parent: each edit goes up as a partial change and comes back as a prop. On
 * saving, the entry becomes a request that is sent under the entry's creation key, with a question
 * in between if the GSTIN is already known. A refusal is thrown for the entry form to take.
 */
import { GSTIN_KNOWN, type NewAccount } from '@zarvo/native-contract/control/accounts';
import { gstinDoubt } from '@zarvo/values/gstin';
import type { ChangeEvent } from 'react';
import { Button } from '~/kit/fields/button';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { TextField } from '~/kit/fields/text-field';
import { doubtProps } from '~/kit/form/doubts';
import { type AskFirst, EntryForm, FieldRows, saveOnEnter } from '~/kit/form/entry-form';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { actionState, useActionState } from '../action-state';
import type { StoreDirectory } from '../store-directory';
import { EmailField } from './email-field';
import { type NewStoreEntry, newCreationKey, newStoreRequest } from './new-store';
import { lastRefusal } from './refusal';
import { createStoreAndSignIn } from './sign-in-actions';
import { useFirstField } from './use-first-field';

interface CreateStoreFormProps {
  context: StoreDirectory;
  entry: NewStoreEntry;
  /**
   * Takes just the fields that changed; the owner merges them into the entry.
   */
  onChange: (next: Partial<NewStoreEntry>) => void;
  backLabel: string;
  onBack: () => void;
}

/**
 * Two digits, ten letters or digits, a digit, a letter and a last letter or digit: 2 + 10 + 1 + 1
 * + 1 = 15, the same as the field's maxLength. Small letters pass because the browser checks the
 * text before changeGstin puts it in capitals.
 */
const GSTIN = '[0-9]{2}[A-Za-z0-9]{10}[0-9][A-Za-z][A-Za-z0-9]';

/** The fields carry the names that the service gives them, so that each refusal finds its field. */
export function CreateStoreForm({
  context,
  entry,
  onChange: change,
  backLabel,
  onBack,
}: CreateStoreFormProps) {
  const { busy } = useActionState();
  const region = useFirstField();
  // Busy is a string that is empty while no action runs, so the back key is off for as long as the
  // button is.
  useScreenKeys({ back: { run: onBack, label: backLabel, enabled: !busy } });

  const submit = async (_: WithOwnChanges, askFirst: AskFirst) => {
    const request = newStoreRequest(entry);
    const create = (wanted: NewAccount) => createStoreAndSignIn(context, wanted, entry.key);
    if (!(await create({ ...request, asks_about_gstin: true }))) {
      // Read afresh from the shared state, since the values that the hook gave belong to the
      // render before the action ran.
      const { code, fieldErrors } = actionState();
      if (code !== GSTIN_KNOWN) throw lastRefusal();
      askFirst(fieldErrors);
      // Reached only if askFirst returns without throwing. The same request goes out without the
      // asks_about_gstin mark, still under the same creation key.
      if (!(await create(request))) throw lastRefusal();
    }
    // The key changes only after a success. Until then a retry carries the old one, so a company
    // that was made before a later step failed, such as the check of its first backup, isn't made
    // twice.
    change({ key: newCreationKey() });
    const login = { email: entry.email.trim(), password: entry.password };
    // Not awaited, and a failure is dropped: the company exists by now, and a host that can't keep
    // the login must not turn that into a refusal.
    context.bridge?.saveLogin?.(login).catch(() => undefined);
  };
  const changeGstin = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // A custom message keeps the field invalid until it is cleared, so it goes first, or a
    // corrected GSTIN would stay refused.
    target.setCustomValidity('');
    if (target.validity.patternMismatch) target.setCustomValidity('Enter the 15-character GSTIN');
    change({ gstin: target.value.toUpperCase() });
  };
  // Only the legal name can be null, and then it mirrors the business name: "Star Traders" typed
  // there shows in both. Once it is edited, even to an empty text, it stands alone.
  // newStoreRequest falls back the same way.
  const text = (field: 'name' | 'tradeName' | 'legalName' | 'place') => ({
    required: true,
    maxLength: 200,
    value: entry[field] ?? entry.tradeName,
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => change({ [field]: target.value }),
  });

  return (
    <div ref={region}>
      <EntryForm
        onSave={submit}
        saveLabel="Create store"
        savingLabel="Please wait…"
        canSave={!busy}
        actions={
          <Button look="link" disabled={busy !== ''} onClick={onBack} {...shortcutProps('back')}>
            {backLabel} <KeyHint job="back" />
          </Button>
        }
      >
        <FieldRows>
          <TextField name="name" label="Your name" data-autofocus="" {...text('name')} />
          <TextField name="store.trade_name" label="Business name" {...text('tradeName')} />
          <TextField name="store.legal_name" label="Legal name" {...text('legalName')} />
          <TextField
            name="store.gstin"
            label="GSTIN"
            autoCapitalize="characters"
            required
            maxLength={15}
            pattern={GSTIN}
            {...doubtProps(gstinDoubt(entry.gstin))}
            value={entry.gstin}
            onChange={changeGstin}
          />
          <TextField name="store.place" label="Place" {...text('place')} />
          <EmailField value={entry.email} onValueChange={value => change({ email: value })} />
          <TextField
            name="password"
            label="Password"
            type="password"
            autoComplete="new-password"
            placeholder="At least 12 characters"
            required
            minLength={12}
            maxLength={256}
            value={entry.password}
            onChange={event => change({ password: event.target.value })}
          />
          <Field name="financial_year.start" label="Year starts">
            <DateInput
              required
              value={entry.fyStart}
              onChange={({ target }) => change({ fyStart: target.value })}
            />
          </Field>
          <Field name="financial_year.end" label="Year ends">
            <DateInput
              required
              value={entry.fyEnd}
              onChange={({ target }) => change({ fyEnd: target.value })}
              onKeyDown={saveOnEnter}
            />
          </Field>
        </FieldRows>
      </EntryForm>
    </div>
  );
}
