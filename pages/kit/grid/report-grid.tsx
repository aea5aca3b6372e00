/*
 * Chooses the component that draws the rows; the same props serve them all, and on phones the
 * user's choice of view is kept per grid.
 */
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { passFullScreenOn } from './full-screen';
import { PhoneCardList } from './phone/phone-card-list';
import { PhoneTable } from './phone/phone-table';
import { usePhoneView, ViewSwitch } from './phone/phone-view';
import type { ReportGridProps } from './report-grid-props';
import { ReportTable } from './report-table';

/** The one read-only list of the system: a table, or on phones the view that the user chose. */
export function ReportGrid<Row>(props: ReportGridProps<Row>) {
  return usePhoneLayout() ? <PhoneGrid {...props} /> : <ReportTable {...props} />;
}

function PhoneGrid<Row>(props: ReportGridProps<Row>) {
  const [view, chooseView] = usePhoneView(props.widthKey ?? props.label);
  const choose = (next: typeof view) => {
    // Only a change to or from the table swaps the component; between the other views
    // `PhoneCardList` stays. Full screen is passed on before the view changes.
    if ((next === 'table') !== (view === 'table')) passFullScreenOn();
    chooseView(next);
  };
  const viewSwitch = <ViewSwitch view={view} onChoose={choose} />;
  if (view === 'table') return <PhoneTable {...props} viewSwitch={viewSwitch} />;
  return <PhoneCardList {...props} view={view} viewSwitch={viewSwitch} />;
}
