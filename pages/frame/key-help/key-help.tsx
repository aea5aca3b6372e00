import { useState } from 'react';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { useFrameKey } from '../window-keys';

const keyHelpDialog = new LaterPart(async () => (await import('./key-help-dialog')).KeyHelpDialog);

/** F1 lists the keys of the screen in front of the user, and those that work everywhere. */
export function KeyHelp() {
  const [open, setOpen] = useState(false);
  useFrameKey('help', () => setOpen(true));
  const KeyHelpDialog = useLaterPart(keyHelpDialog);
  return KeyHelpDialog && <KeyHelpDialog open={open} onOpenChange={setOpen} />;
}
