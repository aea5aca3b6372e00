import { useState } from 'react';
import { RelayedSave } from '~/runtime/saves/relayed-save';

/** The save guard of the entry on this screen. It sees a save through, also where the screen is gone by then. */
export function useRelayedSave(): RelayedSave {
  const [guard] = useState(() => new RelayedSave());
  return guard;
}
