/*
 * Signs in with an email and password that are either typed or handed over by the host. Both ways
 * end in signIn, but only the typed one throws its refusal to the entry form; the other leaves it
 * in the shared action state. The entry belongs to the parent, so what was typed outlasts a switch
 * to creating a store.
 */
import { Button } from '~/kit/fields/button';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { useActionState } from '../action-state';
import type { StoreDirectory } from '../store-directory';
import { EmailField } from './email-field';
import type { NewStoreEntry } from './new-store';
import { PasswordField } from './password-field';
import { lastRefusal } from './refusal';
import { useSavedLogin } from './saved-login';
import { signIn } from './sign-in-actions';
import { useFirstField } from './use-first-field';

interface PasswordFormProps {
  context: StoreDirectory;
  entry: Pick<NewStoreEntry, 'email' | 'password'>;
  onChange: (next: Partial<NewStoreEntry>) => void;
  onCreate: () => void;
}

export function PasswordForm({ context, entry, onChange, onCreate }: PasswordFormProps) {
  const { email, password } = entry;
  const { busy, error } = useActionState();
  const region = useFirstField();
  // The base is empty until the service's address is known; a saved login that is found sooner
  // waits for it.
  const ready = context.base !== '';
  const saved = useSavedLogin(context.bridge, ready, login => {
    onChange(login);
    // Uses the login itself, since the change just passed up isn't in this render's email and
    // password yet.
    void signIn(context, login.email, login.password);
  });
  useScreenKeys({ new: { run: onCreate, label: 'Create a new store', enabled: !busy } });

  const submit = async () => {
    if (!(await signIn(context, email, password))) throw lastRefusal();
    // Runs only after a success, so a mistyped password is never offered for keeping. The email is
    // trimmed as signIn trims it, which lets keep recognise a login that came from the phone.
    saved.keep({ email: email.trim(), password });
  };
  return (
    <div ref={region}>
      <EntryForm
        onSave={submit}
        saveLabel="Sign in"
        savingLabel="Please wait…"
        canSave={!busy}
        actions={
          <>
            {saved.offered && (
              <Button look="link" disabled={busy !== ''} onClick={saved.ask}>
                Saved password
              </Button>
            )}
            <Button look="link" disabled={busy !== ''} onClick={onCreate} {...shortcutProps('new')}>
              Create a new store <KeyHint job="new" />
            </Button>
          </>
        }
      >
        <FieldRows>
          <EmailField value={email} onValueChange={value => onChange({ email: value })} first />
          <PasswordField
            minLength={8}
            value={password}
            onValueChange={value => onChange({ password: value })}
          />
        </FieldRows>
        {saved.note && !error && <p role="status">{saved.note}</p>}
      </EntryForm>
    </div>
  );
}
