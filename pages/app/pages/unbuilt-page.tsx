import { MessagePage } from './message-page';

/** For addresses whose screens have yet to be built. */
export function UnbuiltPage() {
  return (
    <MessagePage heading="Not built yet" message="This screen will come with a later version of Zarvo." />
  );
}
