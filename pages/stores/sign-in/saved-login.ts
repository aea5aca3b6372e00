import type { HostBridge, SavedLogin } from '@zarvo/native-contract/bridge';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { justSignedOut } from '../sign-out';

/** The password that an Android phone keeps for the account; other hosts keep none. */
export function useSavedLogin(
  bridge: HostBridge | null,
  ready: boolean,
  signIn: (login: SavedLogin) => void,
) {
  const [note, setNote] = useState('');
  const [missing, setMissing] = useState(false);
  const [login, setLogin] = useState<SavedLogin | null>(null);
  const asking = useRef(false);
  const filledIn = useRef<SavedLogin | null>(null);

  const ask = async (byUser: boolean) => {
    if (!bridge?.savedLogin || asking.current) return;
    asking.current = true;
    try {
      const answer = await bridge.savedLogin();
      setMissing(!answer.saved);
      setNote(byUser && !answer.saved ? 'No password for Zarvo is saved on this phone.' : '');
      setLogin(answer.login ?? null);
    } catch {
      // Without a saved login the fields are there to type into.
    } finally {
      asking.current = false;
    }
  };

  const askQuietly = useEffectEvent(() => {
    if (!justSignedOut()) void ask(false);
  });
  useEffect(() => askQuietly(), []);

  const takeLogin = useEffectEvent((found: SavedLogin) => {
    filledIn.current = found;
    setLogin(null);
    signIn(found);
  });
  useEffect(() => {
    if (login && ready) takeLogin(login);
  }, [login, ready]);

  return {
    offered: Boolean(bridge?.savedLogin) && !missing,
    note,
    ask: () => void ask(true),
    /** Offers the phone to keep a login that worked, unless it came from there. */
    keep: (used: SavedLogin) => {
      const { email, password } = filledIn.current ?? {};
      if (used.email === email && used.password === password) return;
      bridge?.saveLogin?.(used).catch(() => undefined);
    },
  };
}
