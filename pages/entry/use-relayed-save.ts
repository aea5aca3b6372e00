import { useEffect, useState } from 'react';
import { RelayedSave } from '~/runtime/saves/relayed-save';

/** The save guard of the entry on this screen. */
export function useRelayedSave(): RelayedSave {
  const [guard] = useState(() => new RelayedSave());
  useEffect(() => () => guard.dispose(), [guard]);
  return guard;
}
