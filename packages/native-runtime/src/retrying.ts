import { RequestFailure } from '@zarvo/service/request-failure';
import { pause } from '@zarvo/values/pause';

/** Repeats what failed only in passing, after each of the pauses; `then` takes the place of `first` from then on. */
export async function retrying<Result>(
  pausesMs: readonly number[],
  first: () => Promise<Result>,
  then: () => Promise<Result> = first,
): Promise<Result> {
  const [pauseMs, ...later] = pausesMs;
  try {
    return await first();
  } catch (error) {
    if (pauseMs === undefined || !(error instanceof RequestFailure && error.passing)) throw error;
    await pause(pauseMs);
    return retrying(later, then);
  }
}
