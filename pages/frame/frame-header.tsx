/*
 * Builds the band with the company, year and working date, and below it the menus, or on a phone a
 * single menu sheet within the band. `FrameHeader` reads the layout, the menu and the kind of
 * books once and hands them down, while the small parts decide for themselves whether they have
 * anything to show. Pickers and the phone menu are loaded as later parts, so the header must stand
 * without them. Until the company is known, a blank title of the same shape holds its place.
 */
import { Link, useRouterState } from '@tanstack/react-router';
import { yearSpan } from '@zarvo/values/months';
import { useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { listsLoaded } from '~/kit/keyboard/list-states';
import { classNames } from '~/kit/theme/class-names';
import { toast } from '~/kit/toast/toast';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { errorMessage } from '~/runtime/books/api-error';
import type { CompanyInfo } from '~/runtime/company/company-info';
import { hostBridge } from '~/runtime/host/bridges';
import { saveReport } from '~/runtime/host/print-report';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { CompanyBandButton } from '~/stores/company-band-button';
import { useControlSession } from '~/stores/control-session';
import { useManagedBooks } from '~/stores/managed-books';
import { AdminLockStatus } from './admin-lock/admin-lock-status';
import { AddToHome } from './favourites/add-to-home';
import { FirstStepsBar } from './first-steps/first-steps-bar';
import styles from './frame.module.css';
import { GoTo } from './go-to/go-to';
import { useHeaderHeight } from './header-height';
import { type Menu, useMenu } from './menu/menu';
import { MenuBar } from './menu/menu-bar';
import { PhotoBillBand } from './photo-bill-band';
import { slashedDate } from './working-date/slashed-date';
import { WorkingDateButton } from './working-date/working-date-button';

/**
 * The later parts are made once, outside the components, so that every render refers to the same
 * one.
 */
const openBooksPicker = new LaterPart(
  async () => (await import('~/stores/company-year-picker')).OpenBooksPicker,
);
const onlinePicker = new LaterPart(
  async () => (await import('~/stores/online/company-dialog')).SnapshotCompanyDialog,
);
const phoneMenuSheet = new LaterPart(
  async () => (await import('./phone-menu/phone-menu-sheet')).PhoneMenuSheet,
);

interface FrameHeaderProps {
  /**
   * Undefined as long as the company hasn't been read.
   */
  company: CompanyInfo | undefined;
  readOnly: boolean;
}

/** The top of every screen: whose books these are and on which day, and below it the way to all screens. */
export function FrameHeader({ company, readOnly }: FrameHeaderProps) {
  const header = useRef<HTMLElement>(null);
  const phone = usePhoneLayout();
  const menu = useMenu();
  const managed = useManagedBooks();
  const online = isSnapshotReadonly(useRuntime());
  // A read-only snapshot takes the online picker even if the books are managed as well. With
  // neither, there is nothing to pick and the title is plain text instead of a button.
  const picker = online ? onlinePicker : managed ? openBooksPicker : null;
  const title = company ? <CompanyAndYear company={company} /> : <UnknownCompany />;
  // Gets the ref rather than a number, since the header's height depends on the layout and on
  // which bands are shown.
  useHeaderHeight(header);
  return (
    <header ref={header} className={styles.header}>
      <div className={classNames(styles.band, phone && styles.alone)}>
        <Link to="/" title="Main menu" className={styles.mark}>
          ZARVO
        </Link>
        <div className={styles.company}>
          {picker ? <CompanyBandButton picker={picker}>{title}</CompanyBandButton> : title}
        </div>
        {managed && !phone && <AccountLink />}
        <SaveReportButton />
        {!readOnly && <AdminLockStatus />}
        <WorkingDateButton />
        {phone && <PhoneMenuPlace menu={menu} managed={managed} />}
      </div>
      {!phone && (
        <div className={styles.menus}>
          <MenuBar pads={menu.pads} isLoading={menu.isLoading} />
          <AddToHome screens={menu.screens} />
          <GoTo entries={menu.screens} />
        </div>
      )}
      {!readOnly && <FirstStepsBar />}
      {!readOnly && <PhotoBillBand />}
    </header>
  );
}

/**
 * The span is there from the first render and stays empty until the sheet has loaded. The account,
 * with its way to sign out, is passed only for managed books with a session.
 */
function PhoneMenuPlace({ menu, managed }: { menu: Menu; managed: boolean }) {
  const PhoneMenuSheet = useLaterPart(phoneMenuSheet);
  const session = useControlSession();
  // The sign-out code is fetched when it is first asked for, not with the header.
  const signOut = async () => (await import('~/stores/sign-out')).signOut(hostBridge());
  const account = managed && session ? { email: session.email, signOut: () => void signOut() } : undefined;
  return (
    <span className={styles.phoneMenu}>
      {PhoneMenuSheet && <PhoneMenuSheet pads={menu.pads} entries={menu.screens} account={account} />}
    </span>
  );
}

/** As high as the name and the year that will come: the page below must not move. */
function UnknownCompany() {
  return (
    <span className={styles.title}>
      <b className={styles.name}>&nbsp;</b>
      <span className={styles.year}>&nbsp;</span>
    </span>
  );
}

/**
 * The year is given in a long and a short form, and the stylesheet has a class for each. Without a
 * start date the year is left out altogether.
 */
function CompanyAndYear({ company }: { company: CompanyInfo }) {
  const { name, fyStartDate, fyEndDate } = company;
  // Only the first ten characters, the date without any time, are used. A year from April 2026
  // reads 01/04/2026 To 31/03/2027.
  const year = [fyStartDate, fyEndDate].map(date => slashedDate(date.slice(0, 10))).join(' To ');
  return (
    <span className={styles.title}>
      <b className={styles.name}>{name.toUpperCase()}</b>
      {fyStartDate && (
        <span className={styles.year}>
          <span className={styles.long}>[{year}]</span>
          <span className={styles.short}>{yearSpan(fyStartDate, fyEndDate)}</span>
        </span>
      )}
    </span>
  );
}

/**
 * Shows the signed-in email as the way to the account page, and nothing while there is no session.
 */
function AccountLink() {
  const account = useControlSession();
  if (!account) return null;
  return (
    <Link to="/settings/account" title="Account & Wallet (8 Z)" className={styles.account}>
      {account.email}
    </Link>
  );
}

function SaveReportButton() {
  // Selects a yes or no instead of the path, so moving from one report to another doesn't draw the
  // button again.
  const onReport = useRouterState({ select: state => state.location.pathname.startsWith('/reports') });
  const [saving, setSaving] = useState(false);
  // Stands after the hooks, which must run in the same order on every render. Without a host
  // bridge no button is offered.
  if (!onReport || !hostBridge()) return null;
  const save = async () => {
    setSaving(true);
    try {
      // The report must not be saved before its lists have loaded, or rows still on their way
      // could be absent from the PDF.
      await listsLoaded();
      await saveReport();
    } catch (error) {
      toast.error(errorMessage(error));
    } finally {
      // Runs after a failure too, so the button, disabled while saving, can be pressed again.
      setSaving(false);
    }
  };
  return (
    <Button size="small" look="quiet" disabled={saving} onClick={() => void save()}>
      <span className={styles.wide}>{saving ? 'Saving' : 'Save report'}</span>
      {saving ? 'PDF…' : 'PDF'}
    </Button>
  );
}
