export const LOOKUP_ROWS = 14;

const WINDOW_MARGIN_PX = 8;

interface LookupSpace {
  readonly input: Pick<DOMRect, 'top' | 'bottom' | 'left' | 'width'>;
  readonly windowWidth: number;
  readonly windowHeight: number;
  /** What an on-screen keyboard leaves of the window. */
  readonly visibleHeight: number;
  readonly panelWidth: number;
  readonly rowHeight: number;
  /** The height of the panel's header and footer together. */
  readonly frameHeight: number;
  readonly phone: boolean;
}

export interface LookupPlacement {
  readonly left: number;
  readonly width: number;
  /** The distance to the window's top edge, or to its bottom edge when the panel stands above the input. */
  readonly top?: number;
  readonly bottom?: number;
  readonly rows: number;
}

export function placeLookupPanel(space: LookupSpace): LookupPlacement {
  const { input, windowWidth, windowHeight, rowHeight, frameHeight, phone } = space;
  const width = Math.min(Math.max(space.panelWidth, input.width), windowWidth - 2 * WINDOW_MARGIN_PX);
  const spaceBelow = (phone ? space.visibleHeight : windowHeight) - input.bottom;
  const above = spaceBelow < LOOKUP_ROWS * rowHeight + frameHeight && input.top > spaceBelow;
  const fitting = Math.floor(((above ? input.top : spaceBelow) - frameHeight - WINDOW_MARGIN_PX) / rowHeight);
  return {
    left: Math.max(WINDOW_MARGIN_PX, Math.min(input.left, windowWidth - WINDOW_MARGIN_PX - width)),
    width,
    ...(above ? { bottom: windowHeight - input.top + 2 } : { top: input.bottom + 2 }),
    rows: Math.min(Math.max(fitting, 3), LOOKUP_ROWS),
  };
}
