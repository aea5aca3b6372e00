import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { EditCards } from './edit-cards';
import type { EditGridProps } from './edit-grid-props';
import { EditTable } from './edit-table';

/** The table in which setup screens are filled in: as a spreadsheet by keys, as cards on a phone. */
export function EditGrid<Row>(props: EditGridProps<Row>) {
  return usePhoneLayout() ? <EditCards {...props} /> : <EditTable {...props} />;
}
