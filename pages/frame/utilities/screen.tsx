import { MenuPadPage } from '../menu-pad-page';

export function Screen() {
  return <MenuPadPage padKey="8" title="Utilities" />;
}
