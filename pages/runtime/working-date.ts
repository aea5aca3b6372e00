import { clampDate, isCalendarDate, splitDate, twoDigits } from '@zarvo/values/calendar-date';
import { formatDate, isoDate } from '@zarvo/values/format';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { ChangeListeners } from './change-listeners';
import { whilePageVisible } from './page-visible';
import { readStoredText, writeStoredText } from './stored-text';

// The date that new work is dated on. It is the computer's date, held inside the open year, until the user
// sets an earlier one; the working clock then runs on from there. Dates compare as texts, YYYY-MM-DD.

interface WorkingDateSetting {
  date: string;
  /** Milliseconds between the computer's clock and the working one. */
  offset: number;
  /** The computer's date when this was set: the setting holds for that day only. */
  setOn: string;
  /** The company of the year that this was set for; empty when none was known yet. */
  company: string;
}

interface WorkingYear {
  company: string;
  /** An empty date leaves the year open on that side. */
  start: string;
  end: string;
}

const SETTING_KEY = 'zarvo.working-date';
const CHECK_EVERY_MS = 30_000;
/** A moment set this close to the real one is no setting. */
const SAME_MOMENT_MS = 1_000;
const TIME = /^([01]\d|2[0-3]):([0-5]\d)$/;

let year: WorkingYear = { company: '', start: '', end: '' };

export function calendarDate(moment = new Date()): string {
  return isoDate(moment);
}

export function clockTime(moment: Date): string {
  return `${twoDigits(moment.getHours())}:${twoDigits(moment.getMinutes())}`;
}

export function workingNow(now = new Date()): Date {
  const setting = settingInForce(now);
  return insideYear(setting ? new Date(now.getTime() + setting.offset) : now);
}

/** What every screen reads as "today". */
export function workingDate(): string {
  return calendarDate(workingNow());
}

export function hasWorkingDate(): boolean {
  return settingInForce(new Date()) !== null;
}

export function todayInYear(): string {
  return dateInsideYear(calendarDate());
}

export function workingYear(): { start: string; end: string } {
  return { start: year.start, end: year.end };
}

/** What is wrong with a typed date that lies outside the books; empty for one inside. */
export function outsideBooks(date: string, start: string, end: string): string {
  if (clampDate(date, start, end) === date) return '';
  return `These books are of ${formatDate(start)} to ${formatDate(end)}.`;
}

/**
 * Sets the working date. Without a valid date, the real one holds again. Without a time, the working clock keeps its
 * own.
 */
export function setWorkingDate(date?: string | null, time?: string | null): void {
  const now = new Date();
  const clock = time ? TIME.exec(time) : null;
  if (!date || !isCalendarDate(date) || (time && !clock)) {
    writeSetting(null);
    checkForChange();
    return;
  }

  const target = onDate(clock ? now : workingNow(now), dateInsideYear(date));
  if (clock) target.setHours(Number(clock[1]), Number(clock[2]));
  const real = insideYear(now);
  const isReal = Math.abs(target.getTime() - real.getTime()) < SAME_MOMENT_MS;
  writeSetting(
    isReal
      ? null
      : {
          date: calendarDate(target),
          offset: target.getTime() - now.getTime(),
          setOn: calendarDate(now),
          company: year.company,
        },
  );
  checkForChange();
}

/** Tells which year is open; a setting made for another company's year is gone. */
export function setWorkingYear(company: string, start: string, end: string): void {
  if (company === year.company && start === year.start && end === year.end) return;
  const setting = readSetting();
  if (setting?.company && setting.company !== company) writeSetting(null);
  else if (setting) writeSetting({ ...setting, company });
  year = { company, start, end };
  checkForChange();
}

function settingInForce(now: Date): WorkingDateSetting | null {
  const setting = readSetting();
  if (!setting || setting.setOn !== calendarDate(now)) return null;
  if (calendarDate(new Date(now.getTime() + setting.offset)) !== setting.date) return null;
  return !year.company || !setting.company || year.company === setting.company ? setting : null;
}

function dateInsideYear(date: string): string {
  return clampDate(date, year.start, year.end);
}

function insideYear(moment: Date): Date {
  const date = calendarDate(moment);
  const inside = dateInsideYear(date);
  return inside === date ? moment : onDate(moment, inside);
}

/** The moment with the same time of day on another date. */
function onDate(moment: Date, date: string): Date {
  const [years, months, days] = splitDate(date);
  const moved = new Date(moment);
  moved.setFullYear(years, months - 1, days);
  return moved;
}

function readSetting(): WorkingDateSetting | null {
  const setting = readJson(readStoredText(SETTING_KEY, 'sessionStorage') ?? '');
  if (!isRecord(setting)) return null;
  const { date, offset, setOn, company } = setting;
  if (typeof date !== 'string' || typeof setOn !== 'string' || typeof company !== 'string') return null;
  if (!isCalendarDate(date) || !isCalendarDate(setOn) || typeof offset !== 'number') return null;
  return { date, offset, setOn, company };
}

function writeSetting(setting: WorkingDateSetting | null): void {
  writeStoredText(SETTING_KEY, setting && JSON.stringify(setting), 'sessionStorage');
}

const listeners = new ChangeListeners(watchClock);
let lastSignature = '';

function workingDateOffset(): number {
  const now = new Date();
  return workingNow(now).getTime() - now.getTime();
}

function signature(): string {
  return `${workingDate()} ${workingDateOffset()}`;
}

function checkForChange(): void {
  const next = signature();
  if (next === lastSignature) return;
  lastSignature = next;
  listeners.tell();
}

function watchClock(): () => void {
  lastSignature = signature();
  return whilePageVisible(() => {
    checkForChange();
    const timer = setInterval(checkForChange, CHECK_EVERY_MS);
    return () => clearInterval(timer);
  });
}

export function useWorkingDate(): string {
  return useSyncExternalStore(listeners.subscribe, workingDate, workingDate);
}

/** The computer's own date, also when the open year is over. */
export function useCalendarDate(): string {
  return useSyncExternalStore(listeners.subscribe, calendarDate, calendarDate);
}

export function useWorkingDateOffset(): number {
  return useSyncExternalStore(listeners.subscribe, workingDateOffset, workingDateOffset);
}

/** The last day of the open year once it is over, by the computer's own date; else empty. */
export function useEndedYear(): string {
  return useSyncExternalStore(listeners.subscribe, endedYear, endedYear);
}

function endedYear(): string {
  return year.end && calendarDate() > year.end ? year.end : '';
}

/** The first day of the open year while it has yet to begin, by the computer's own date; else empty. */
export function useComingYear(): string {
  return useSyncExternalStore(listeners.subscribe, comingYear, comingYear);
}

function comingYear(): string {
  return calendarDate() < year.start ? year.start : '';
}

/** Calls back with the old and the new date; a change while not enabled is never told later. */
export function useWorkingDateChange(
  onChange: (previous: string, next: string) => void,
  enabled = true,
): void {
  const told = useEffectEvent((previous: string, next: string) => {
    if (enabled) onChange(previous, next);
  });
  useEffect(() => {
    let last = workingDate();
    return listeners.subscribe(() => {
      const previous = last;
      last = workingDate();
      if (last !== previous) told(previous, last);
    });
  }, []);
}
