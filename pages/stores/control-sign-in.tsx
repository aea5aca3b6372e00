/*
 * Shows a one-line form for email and password, and sends them through the books' API. A
 * successful answer goes to the shared control session, which `useControlSession` reads, so the
 * form gives way once a session is there. A failure stays beside the button as an alert, with the
 * typed values left in place for another try.
 */
import { useMutation } from '@tanstack/react-query';
import { signInThroughBooks } from '@zarvo/native-contract/books/e-invoice/control-sign-in';
import { type FormEvent, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { TextField } from '~/kit/fields/text-field';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { setControlSession } from '~/runtime/control/control-account';
import { tabsBridge } from '~/runtime/host/bridges';
import { useControlSession } from './control-session';
import styles from './control-sign-in.module.css';

/** Asks for a sign-in where a screen needs the control service. In a desktop tab the desktop has the account. */
export function ControlSignIn({ purpose = 'file e-invoices and e-way bills' }: { purpose?: string }) {
  const session = useControlSession();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const signIn = useMutation({
    // Only the email is trimmed: a space at either end of a password can be part of it.
    mutationFn: () => callBooks(signInThroughBooks, { body: { email: email.trim(), password }, quiet: true }),
    onSuccess: account => {
      setControlSession(account);
      setPassword('');
    },
  });
  // Stays below the hooks, since returning before them would change their number between renders
  // as the session comes and goes.
  if (session || tabsBridge()) return null;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // A submit during a running request is ignored, so a second one isn't sent beside it.
    if (!signIn.isPending) signIn.mutate();
  };
  return (
    <form className={styles.line} onSubmit={submit} onKeyDown={handleFormKeyDown}>
      <span className={styles.need}>Sign in to {purpose}.</span>
      <TextField
        label="Email"
        type="email"
        autoComplete="username"
        required
        value={email}
        onChange={event => setEmail(event.target.value)}
      />
      <TextField
        label="Password"
        type="password"
        autoComplete="current-password"
        required
        value={password}
        onChange={event => setPassword(event.target.value)}
      />
      <Button type="submit" disabled={signIn.isPending}>
        {signIn.isPending ? 'Signing in…' : 'Sign in'}
      </Button>
      {signIn.error && (
        <span role="alert" className={styles.need}>
          {errorMessage(signIn.error)}
        </span>
      )}
    </form>
  );
}
