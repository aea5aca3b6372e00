import { useEffect, useState } from 'react';
import { registerAdminPinPrompt } from '~/runtime/books/admin-unlock';
import { LaterPart, useLaterPart } from '~/runtime/later-part';

const adminPinDialog = new LaterPart(async () => (await import('./admin-pin-dialog')).AdminPinDialog);

type Answer = (token: string | null) => void;

/** Asks for the PIN whenever the engine refuses a change for want of it. */
export function AdminPinPrompt() {
  const [answer, setAnswer] = useState<{ give: Answer } | null>(null);
  useEffect(() => registerAdminPinPrompt(() => new Promise(give => setAnswer({ give }))), []);
  const close = (token: string | null) => {
    answer?.give(token);
    setAnswer(null);
  };
  const AdminPinDialog = useLaterPart(adminPinDialog);
  return AdminPinDialog && <AdminPinDialog open={answer !== null} onClose={close} />;
}
