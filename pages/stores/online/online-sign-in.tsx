/*
 * Keeps the email and password in local state and hands them to onlineSignIn when the form is
 * saved. A refused sign-in empties the password, returns the focus to its field and still reaches
 * EntryForm as a rejection.
 */
import { useRef, useState } from 'react';
import { ContextHelp } from '~/kit/fields/context-help';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { KeyLegend } from '~/kit/legend/key-legend';
import { EmailField } from '../sign-in/email-field';
import { PasswordField } from '../sign-in/password-field';
import styles from '../sign-in/sign-in.module.css';
import { useFirstField } from '../sign-in/use-first-field';
import { onlineSignIn } from './online-client';

/** Asks a reader to sign in; `reason` tells whoever has asked for something else why the form is there. */
export function OnlineSignIn({ reason }: { reason: string }) {
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const field = useRef<HTMLInputElement>(null);
  const region = useFirstField();
  const submit = async () => {
    try {
      // Only the email is trimmed. Spaces can belong to a password, so it goes out exactly as
      // typed.
      await onlineSignIn(email.trim(), password);
    } catch (error) {
      setPassword('');
      field.current?.focus();
      // Thrown on, since a submit that swallowed the error would resolve, and to its caller a
      // failed sign-in would look like one that worked.
      throw error;
    }
  };
  return (
    <section className={styles.page}>
      <div ref={region} className={styles.card}>
        <h1>
          Zarvo Online{' '}
          <ContextHelp label="About Zarvo Online">
            <p>
              Read-only copies of the books, as at any verified backup. Sign in, and the company you viewed
              last opens at its latest backup.
            </p>
          </ContextHelp>
        </h1>
        {reason && <p role="status">{reason}</p>}
        <EntryForm onSave={submit} saveLabel="Sign in" savingLabel="Signing in…">
          <FieldRows>
            <EmailField value={email} onValueChange={setEmail} first />
            <PasswordField ref={field} value={password} onValueChange={setPassword} />
          </FieldRows>
        </EntryForm>
      </div>
      <KeyLegend keys={['next']} omit={['save']} className={styles.legend} />
    </section>
  );
}
