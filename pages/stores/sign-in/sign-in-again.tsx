/*
 * Offers a button that opens a password dialog over the current screen, for the account of the
 * present session. A successful sign-in refreshes the stores and then closes the dialog. A refused
 * one throws before that, so the dialog stays open for another try. The focus is looked after on
 * both sides: it is brought to the button when writing is no longer allowed, and back to the
 * screen after a sign-in.
 */
import { useEffect, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '~/kit/fields/dialog';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { KeyHint } from '~/kit/keyboard/key-hint';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { returnFocus } from '~/kit/keyboard/screen-focus';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { useActionState } from '../action-state';
import { refreshStores } from '../directory/store-queries';
import type { StoreDirectory } from '../store-directory';
import { PasswordField } from './password-field';
import { lastRefusal } from './refusal';
import { signIn } from './sign-in-actions';

/** Renews the sign-in of the same account over the open books, which stay as they are with all that is typed. */
export function SignInAgain({ directory }: { directory: StoreDirectory }) {
  const [isOpen, setIsOpen] = useState(false);
  // A ref, so that the closing dialog reads the present value without waiting for a render.
  const isSignedIn = useRef(false);
  const button = useRef<HTMLButtonElement>(null);
  const writable = useRuntime().permissions.includes('accounting.write');
  useEffect(() => {
    if (writable) return;
    // A field that can't be changed any more has lost the keys by then.
    void nextFrameDrawn().then(() => {
      // Takes the focus only if the window has it and no element does, so somebody at work in
      // another field isn't interrupted.
      if (document.hasFocus() && !focusedElement()) button.current?.focus();
    });
  }, [writable]);
  const finish = async () => {
    // Set before the dialog closes, because finalFocus reads it to tell a sign-in from a cancel.
    isSignedIn.current = true;
    // Awaited first, so that the dialog goes only when the stores have been refreshed under the
    // new sign-in.
    await refreshStores();
    setIsOpen(false);
  };
  return (
    <>
      <Button ref={button} size="small" onClick={() => setIsOpen(true)}>
        Sign in again
      </Button>
      <Dialog open={isOpen} onOpenChange={setIsOpen}>
        <DialogContent
          showCloseButton={false}
          finalFocus={() => {
            // The button that opened the dialog has gone, since nothing needs a sign-in any more: the focus returns to
            // the screen.
            if (isSignedIn.current) returnFocus([]);
            return null;
          }}
        >
          <DialogHeader>
            <DialogTitle>Sign in again</DialogTitle>
            <DialogDescription>{directory.session?.email}</DialogDescription>
          </DialogHeader>
          <PasswordOnly directory={directory} onSignedIn={finish} />
        </DialogContent>
      </Dialog>
    </>
  );
}

/**
 * Asks for the password alone; the email is that of the session, so another account can't be
 * entered here.
 */
function PasswordOnly({
  directory,
  onSignedIn,
}: {
  directory: StoreDirectory;
  onSignedIn: () => Promise<void>;
}) {
  const [password, setPassword] = useState('');
  const { busy } = useActionState();
  const submit = async () => {
    if (!(await signIn(directory, directory.session?.email ?? '', password))) throw lastRefusal();
    // Awaited inside the save, so the form's submit lasts until the refresh is done and the dialog
    // told to close.
    await onSignedIn();
  };
  return (
    <EntryForm
      onSave={submit}
      saveLabel="Sign in"
      savingLabel="Please wait…"
      canSave={!busy}
      actions={
        <DialogClose render={<Button />}>
          Cancel <KeyHint job="back" />
        </DialogClose>
      }
    >
      <FieldRows>
        <PasswordField value={password} onValueChange={setPassword} />
      </FieldRows>
    </EntryForm>
  );
}
