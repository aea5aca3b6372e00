import { toast } from './toast';

const BLINK_MS = 500;

/** Says what is waited for once the work takes longer than a blink. */
export async function tellWhenSlow<Result>(sentence: string, work: Promise<Result>): Promise<Result> {
  let id = '';
  const timer = setTimeout(() => {
    id = toast.loading(sentence, { durationMs: 0 });
  }, BLINK_MS);
  try {
    return await work;
  } finally {
    clearTimeout(timer);
    if (id) toast.close(id);
  }
}
