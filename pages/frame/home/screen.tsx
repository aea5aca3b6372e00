/*
 * Puts Home together: the company header, the backup band, the warning about the year, and below
 * them either the first steps or the favourites. What last year has to tell is passed as a child
 * to whichever of the two is shown, so it appears in one place. Single keys typed on the page open
 * a menu pad or the day status.
 */
import { useQuery } from '@tanstack/react-query';
import { useRouter } from '@tanstack/react-router';
import { titleCase } from '@zarvo/values/format';
import { ErrorLine } from '~/kit/screen/error-line';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { refreshAnswers } from '~/runtime/books/query-cache';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { AWAITED_BUILD, fetchVersion, versionText } from '~/runtime/company/version';
import { DAY_STATUS_ENTRY } from '~/runtime/menu/menu-pad';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { OutsideYear } from '~/stores/outside-year';
import { openAddress } from '../address-link';
import { FavouriteList } from '../favourites/favourite-list';
import { useOnboarding } from '../first-steps';
import { FirstStepsPanel } from '../first-steps/first-steps-panel';
import { useMenu } from '../menu/menu';
import { openMenu } from '../menu/open-menu';
import { usePageLetters } from '../window-keys';
import { BackupBand } from './backup-band';
import styles from './home.module.css';
import { LastYear } from './last-year';

export function Screen() {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { pads, screens } = useMenu();
  const { data: firstSteps, isLoading } = useOnboarding();
  const router = useRouter();
  usePageLetters(digit => {
    // This key leads straight to a screen and opens no pad, so it is compared first.
    if (digit === DAY_STATUS_ENTRY.key) {
      openAddress(router, DAY_STATUS_ENTRY.to, 'menu');
      return true;
    }
    // False leaves a key that belongs to no pad unhandled, and true claims it.
    if (!pads.some(({ key }) => key === digit)) return false;
    openMenu(digit);
    return true;
  });
  // While the first steps load, neither panel is drawn, so the favourites don't flash up before
  // them. If loading fails, the favourites are shown.
  return (
    <>
      <PageTitle title="Home" />
      <CompanyHeader />
      <BackupBand />
      <OutsideYear />
      {firstSteps?.active ? (
        <FirstStepsPanel status={firstSteps}>
          <LastYear />
        </FirstStepsPanel>
      ) : (
        !isLoading && (
          <FavouriteList screens={screens} readOnly={readOnly}>
            <LastYear />
          </FavouriteList>
        )
      )}
    </>
  );
}

function CompanyHeader() {
  const { data: company, error } = useCompanyInfo();
  // The build never counts as stale, so a return to Home doesn't ask for it again while it is
  // cached.
  const { data: build } = useQuery({
    queryKey: ['build-info'],
    queryFn: fetchVersion,
    staleTime: Number.POSITIVE_INFINITY,
  });
  // The error matters only while there is no company at all. Once one is known, a failed refresh
  // leaves the header standing.
  if (!company) {
    return (
      <div className={styles.awaited}>
        <ErrorLine error={error} onRetry={refreshAnswers} />
      </div>
    );
  }
  return (
    <WorkbenchHeader
      title={company.name}
      // Each tab names the company anyway.
      heading={{ 'data-page-heading': 'Home' }}
      beside={
        <span className={styles.facts}>
          {company.place && <span>{titleCase(company.place)}</span>}
          <span>
            GSTIN <b>{company.map.get('gstin') || '—'}</b>
          </span>
          <span>
            Financial year <b>{company.financialYear}</b>
          </span>
        </span>
      }
    >
      <span className={styles.version} data-awaited={build ? undefined : ''}>
        {versionText(build ?? AWAITED_BUILD)}
      </span>
    </WorkbenchHeader>
  );
}
