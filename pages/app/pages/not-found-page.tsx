/*
 * Tells through MessagePage, without the warning icon, that an address leads nowhere.
 */
import { MessagePage } from './message-page';

export function NotFoundPage() {
  return (
    <MessagePage
      heading="Not found"
      message="This page does not exist. The link may be mistyped, or the record may have been deleted."
    />
  );
}
