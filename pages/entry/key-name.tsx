import { Kbd } from '~/kit/keyboard/key-hint';
import { keyText } from '~/runtime/keyboard/key-text';
import type { JobId } from '~/runtime/keyboard/shortcut-table';

/** A key as the help of an entry names it. */
export function KeyName({ job }: { job: JobId }) {
  return <Kbd>{keyText(job)}</Kbd>;
}
