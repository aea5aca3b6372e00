import { useEffect, useState } from 'react';
import { registerAdminPinPrompt } from '~/runtime/books/admin-unlock';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { unlock } from './admin-lock';

const pinDialog = new LaterPart(async () => (await import('~/kit/pin/pin-dialog')).PinDialog);

type Answer = (token: string | null) => void;

/** Asks for the PIN whenever the engine refuses a change for want of it. */
export function AdminPinPrompt() {
  const [answer, setAnswer] = useState<{ give: Answer } | null>(null);
  useEffect(() => registerAdminPinPrompt(() => new Promise(give => setAnswer({ give }))), []);
  const close = (token: string | null) => {
    answer?.give(token);
    setAnswer(null);
  };
  const PinDialog = useLaterPart(pinDialog);
  return (
    PinDialog && (
      <PinDialog
        open={answer !== null}
        why="Changing or deleting saved work, or changing setup, needs the admin PIN."
        onPin={async pin => close(await unlock(pin))}
        onCancel={() => close(null)}
      />
    )
  );
}
