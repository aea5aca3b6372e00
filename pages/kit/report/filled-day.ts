import { useLocation } from '@tanstack/react-router';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { useEffect, useState } from 'react';
import { tabsBridge } from '~/runtime/host/bridges';
import { readStoredText, writeStoredText } from '~/runtime/stored-text';

// A report's address has its dates like any other choice. Which of them was only filled in stands beside it, in the
// history: such a day moves on with the working date, and one that was typed or came with a link stays.

declare module '@tanstack/react-router' {
  interface HistoryState {
    /** The last day that the report was filled in with; empty once somebody has typed one. */
    filledDay?: string;
  }
}

let filling: string | undefined;

/** Runs `write`, which changes the address: its day counts as filled in, or as typed where `day` is empty. */
export function writeFilledDay(day: string, write: () => void): void {
  filling = day;
  try {
    write();
  } finally {
    filling = undefined;
  }
}

/** The day that is being filled in, for whoever writes the address. */
export function dayBeingFilled(): string | undefined {
  return filling;
}

/** Whether nobody has chosen the date in the address: it was filled in, perhaps before the desktop was last closed. */
export function useIsFilledIn(date = ''): boolean {
  const path = useLocation({ select: ({ pathname }) => pathname });
  const marked = useLocation({ select: ({ state }) => state.filledDay });
  // A tab that is opened again has its address, but no history that tells of a filled-in day.
  const isFirst = useLocation({ select: ({ state }) => state.__TSR_index === 0 });
  const [reopened, setReopened] = useState('');
  useEffect(() => {
    if (isFirst) void lastShown().then(shown => setReopened(shown?.path === path ? shown.day : ''));
  }, [isFirst, path]);
  const isFilledIn = date !== '' && date === (marked ?? (isFirst ? reopened : ''));
  useEffect(() => {
    void keepShown(isFilledIn ? { path, day: date } : null);
  }, [isFilledIn, path, date]);
  return isFilledIn;
}

interface ShownDay {
  path: string;
  day: string;
}

const KEY = 'zarvo.filled-days';
const MOST_TABS = 100;

let ownTab: Promise<string> | undefined;
let ofLastStart: Promise<ShownDay | null> | undefined;

/** What this tab of the desktop showed before its page was loaded. */
function lastShown(): Promise<ShownDay | null> {
  ofLastStart ??= tabId().then(tab => storedDays().find(([id]) => id === tab)?.[1] ?? null);
  return ofLastStart;
}

async function keepShown(shown: ShownDay | null): Promise<void> {
  await lastShown();
  const tab = await tabId();
  if (!tab) return;
  const others = storedDays().filter(([id]) => id !== tab);
  const kept = shown ? [[tab, shown], ...others] : others;
  writeStoredText(KEY, JSON.stringify(kept.slice(0, MOST_TABS)));
}

/** The tab's id; empty outside the desktop, where the browser itself keeps the history of its tabs. */
function tabId(): Promise<string> {
  ownTab ??= Promise.resolve(tabsBridge()?.getContext()).then(
    context => context?.tabId ?? '',
    () => '',
  );
  return ownTab;
}

function storedDays(): [tab: string, shown: ShownDay][] {
  const stored = readJson(readStoredText(KEY) ?? '');
  if (!Array.isArray(stored)) return [];
  return stored.flatMap(entry => {
    const [tab, shown] = Array.isArray(entry) ? entry : [];
    if (typeof tab !== 'string' || !isRecord(shown)) return [];
    const { path, day } = shown;
    return typeof path === 'string' && typeof day === 'string' ? [[tab, { path, day }]] : [];
  });
}
