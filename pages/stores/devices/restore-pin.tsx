import { type ReactNode, useState } from 'react';
import { PinDialog } from '~/kit/pin/pin-dialog';
import type { AskRestorePin } from '../device-actions';

interface Asked {
  mayRestore(typed: string): Promise<boolean>;
  give(typed: string | null): void;
}

/** Asks for the admin PIN of books that a restore replaces. They may be closed, so that no engine could be asked. */
export function useRestorePin(): { askPin: AskRestorePin; pinDialog: ReactNode } {
  const [asked, setAsked] = useState<Asked | null>(null);
  const close = (typed: string | null) => {
    asked?.give(typed);
    setAsked(null);
  };
  const check = async (typed: string) => {
    if (!(await asked?.mayRestore(typed))) throw new Error('This is not the admin PIN.');
    close(typed);
  };
  return {
    askPin: mayRestore => new Promise(give => setAsked({ mayRestore, give })),
    pinDialog: (
      <PinDialog
        open={asked !== null}
        why="Restoring a backup replaces saved work, which needs the admin PIN of these books."
        takesCode
        onPin={check}
        onCancel={() => close(null)}
      />
    ),
  };
}
