/*
 * Switches between signing in and creating a store, and holds the one entry that both forms edit.
 * An email or password typed in one is therefore already there in the other. Given an account
 * without a company, it starts at creating, and going back is then left to the caller.
 */
import { useState } from 'react';
import { KeyLegend } from '~/kit/legend/key-legend';
import { clearActionOutcome } from '../action-state';
import type { StoreDirectory } from '../store-directory';
import { CreateStoreForm } from './create-store-form';
import { blankStoreEntry, type NewStoreEntry } from './new-store';
import { PasswordForm } from './password-form';
import styles from './sign-in.module.css';

interface SignInFormProps {
  context: StoreDirectory;
  /** Lets an account that has no company yet create one. */
  creating?: { email: string; onBack: () => void };
}

/** Signs in, or creates a company and signs in with it. */
export function SignInForm({ context, creating }: SignInFormProps) {
  // Built by a function so that the creation key is made once and stays the same over later
  // renders.
  const [entry, setEntry] = useState(() => blankStoreEntry(creating?.email));
  const [mode, setMode] = useState<'signin' | 'signup'>(creating ? 'signup' : 'signin');
  const fields = {
    entry,
    // Merges into the latest entry, not the rendered one, so a change sent after a long wait, such
    // as the new key, undoes no other field.
    onChange: (next: Partial<NewStoreEntry>) => setEntry(before => ({ ...before, ...next })),
  };
  const switchTo = (next: typeof mode) => {
    // Otherwise the refusal of one form would still stand in the shared state when the other
    // opens.
    clearActionOutcome();
    setMode(next);
  };
  return (
    <section className={styles.page}>
      <div className={styles.card}>
        <h1>{mode === 'signin' ? 'Sign in to Zarvo' : 'Create your store'}</h1>
        <p>
          One Zarvo account works in the desktop app, on phones and on the web. Signing in opens your books on
          this device straight away.
          {mode === 'signin' && ' A forgotten password is set anew on the computer that keeps the accounts.'}
        </p>
        {mode === 'signin' ? (
          <PasswordForm context={context} {...fields} onCreate={() => switchTo('signup')} />
        ) : (
          <CreateStoreForm
            context={context}
            {...fields}
            backLabel={creating ? 'Back' : 'Back to sign in'}
            onBack={creating?.onBack ?? (() => switchTo('signin'))}
          />
        )}
      </div>
      <KeyLegend keys={['next']} omit={['new', 'back', 'save']} className={styles.legend} />
    </section>
  );
}
