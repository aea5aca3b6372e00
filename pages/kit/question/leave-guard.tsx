import { type AnyRouter, type HistoryLocation, type RouterHistory, useRouter } from '@tanstack/react-router';
import { useLayoutEffect, useSyncExternalStore } from 'react';
import { tabsBridge } from '~/runtime/host/bridges';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { screenPath } from '../keyboard/screen-start';
import {
  type EditsOfScreen,
  hasUnsavedEdits,
  mayLeaveEdits,
  mayLoseEdits,
  onUnsavedEdits,
} from './unsaved-edits';

const questionDialog = new LaterPart(async () => (await import('./question-dialog')).QuestionDialog);

type Move = Parameters<Parameters<RouterHistory['block']>[0]['blockerFn']>[0];

/** Stands once in the frame, and asks whoever leaves unsaved edits, in whatever way. */
export function LeaveGuard() {
  const router = useRouter();
  const isGuarding = useSyncExternalStore(onUnsavedEdits, hasUnsavedEdits);
  useLayoutEffect(() => {
    if (!isGuarding) return;
    return router.history.block({
      blockerFn: move => blocksMove(router, move),
      // The desktop asks by itself before it closes a tab.
      enableBeforeUnload: () => !tabsBridge(),
    });
  }, [isGuarding, router]);
  const QuestionDialog = useLaterPart(questionDialog);
  return QuestionDialog && <QuestionDialog />;
}

async function blocksMove(
  router: AnyRouter,
  { currentLocation, nextLocation, action }: Move,
): Promise<boolean> {
  const isOther = screenPath(currentLocation.pathname) !== screenPath(nextLocation.pathname);
  const here = choicesAt(router, currentLocation);
  const there = choicesAt(router, nextLocation);
  const isLost = ({ choices = [] }: EditsOfScreen) =>
    isOther || choices.some(name => here[name] !== there[name]);
  if (!hasUnsavedEdits(isLost)) return false;
  const mayGo = () => (isOther ? mayLeaveEdits : mayLoseEdits)(isLost);
  if (action === 'PUSH' || action === 'REPLACE') return !(await mayGo());

  // After a step in the history the browser stands on the other address already. It comes back before anybody is asked.
  const steps = nextLocation.state.__TSR_index - currentLocation.state.__TSR_index;
  const goOn = async () => {
    if (await mayGo()) router.history.go(steps, { ignoreBlocker: true });
  };
  window.addEventListener('popstate', () => void goOn(), { once: true });
  return true;
}

function choicesAt(router: AnyRouter, location: HistoryLocation): Record<string, unknown> {
  return { ...router.matchRoutes(router.parseLocation(location)).at(-1)?.search };
}
