/*
 * Puts the two start pages together, DesktopLauncher for the desktop and OnlineLauncher for a
 * plain browser, each with the page's keys, key help and appearance choices. Only the first leads
 * on by itself once a year is opened.
 */
import { useNavigate } from '@tanstack/react-router';
import { useState } from 'react';
import { TextSizeSelect, ThemeSelect } from '~/frame/appearance-selects';
import { KeyHelp } from '~/frame/key-help/key-help';
import { KeyTooltip } from '~/frame/key-help/key-tooltip';
import { useTabTitle } from '~/frame/tab-title';
import { PageKeys } from '~/kit/keyboard/page-keys';
import { getSharedFiles } from '~/runtime/host/shared-files';
import { isYearOfPage, yearOfPage } from '~/runtime/session/active-session';
import { DesktopLauncher } from '~/stores/desktop-launcher';
import { OnlineLauncher } from '~/stores/online/online-launcher';

/** Where the books are chosen, while none are open. */
export function Launcher() {
  const navigate = useNavigate();
  // Read once, at the first render, so that goOn can compare it with the year open later.
  const [yearBefore] = useState(yearOfPage);
  useTabTitle(null);
  const goOn = () => {
    // Shared files go first. The same year opened again keeps its address; another one, or the
    // first, starts at home.
    const isBack = yearBefore !== null && isYearOfPage(yearBefore);
    if (getSharedFiles().shared) void navigate({ to: '/shared' });
    else if (!isBack) void navigate({ to: '/' });
  };
  return (
    <>
      <PageKeys />
      <KeyHelp />
      <DesktopLauncher onOpened={goOn} appearance={<Appearance />} />
    </>
  );
}

/** The page where a plain browser begins, in which books can only be read. */
export function OnlineStart() {
  return (
    <>
      <PageKeys />
      <KeyHelp />
      <KeyTooltip />
      <OnlineLauncher appearance={<Appearance />} />
    </>
  );
}

function Appearance() {
  return (
    <>
      <ThemeSelect />
      <TextSizeSelect />
    </>
  );
}
