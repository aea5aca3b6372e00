import type { TabFrame, TabStripState, TabsBridge } from '@zarvo/native-contract/bridge';
import { messageOf } from '@zarvo/values/message-of';
import { useEffect, useState } from 'react';

const NO_TABS: TabStripState = { activeId: '', tabs: [] };
const NO_FRAME: TabFrame = { insetLeft: 0, insetRight: 0, fullScreen: false };

/** What the desktop process tells the strip, and the one way to ask it for something. */
export function useStrip(tabs: TabsBridge) {
  const [state, setState] = useState<TabStripState | null>(null);
  const [frame, setFrame] = useState(NO_FRAME);
  const [actionError, setActionError] = useState('');

  useEffect(() => {
    const stops = [
      follow(tabs.onState, tabs.state, setState, error => setActionError(sentenceOf(error))),
      follow(tabs.onFrame, tabs.frame, setFrame, () => {}),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [tabs]);

  const act = (action: Promise<unknown>) => {
    setActionError('');
    action.catch(error => setActionError(sentenceOf(error)));
  };
  return {
    state: state ?? NO_TABS,
    isWaiting: state === null && !actionError,
    frame,
    actionError,
    act,
    dismissError: () => setActionError(''),
  };
}

/** Takes what the desktop pushes, and the answer to a first question unless something newer came before it. */
function follow<Value>(
  onPush: (listener: (value: Value) => void) => () => void,
  ask: () => Promise<Value>,
  take: (value: Value) => void,
  fail: (error: unknown) => void,
): () => void {
  let waiting = true;
  const stop = onPush(value => {
    waiting = false;
    take(value);
  });
  ask().then(
    value => waiting && take(value),
    error => waiting && fail(error),
  );
  return () => {
    waiting = false;
    stop();
  };
}

function sentenceOf(error: unknown): string {
  return messageOf(error, 'Unable to change tabs.');
}
