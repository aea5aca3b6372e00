import type { TabBar, TabsBridge } from '@zarvo/native-contract/bridge';
import { type RefObject, useEffect } from 'react';

/** Keeps the window's frame as high as the strip and in its colours. */
export function useWindowBar(strip: RefObject<HTMLElement | null>, tabs: TabsBridge): void {
  useEffect(() => {
    const element = strip.current;
    if (!element) return;
    let sent = '';
    const send = () => {
      const bar = measureBar(element);
      const text = JSON.stringify(bar);
      if (text === sent) return;
      sent = text;
      tabs.setBar(bar).catch(() => {});
    };
    send();
    const size = new ResizeObserver(send);
    size.observe(element);
    const colours = new MutationObserver(send);
    colours.observe(document.documentElement, { attributeFilter: ['class', 'data-theme'] });
    return () => {
      size.disconnect();
      colours.disconnect();
    };
  }, [strip, tabs]);
}

function measureBar(strip: Element): TabBar {
  const { backgroundColor, color } = getComputedStyle(strip);
  return {
    height: Math.ceil(strip.getBoundingClientRect().height),
    background: hexColour(backgroundColor),
    foreground: hexColour(color),
  };
}

/**
 * A colour as six hexadecimal digits. The browser writes colours in many ways, but a pixel painted with one has only
 * one.
 */
function hexColour(colour: string): string {
  const canvas = document.createElement('canvas');
  canvas.width = 1;
  canvas.height = 1;
  const surface = canvas.getContext('2d');
  if (!surface) return '#000000';
  surface.fillStyle = colour;
  surface.fillRect(0, 0, 1, 1);
  const parts = [...surface.getImageData(0, 0, 1, 1).data].slice(0, 3);
  return `#${parts.map(part => part.toString(16).padStart(2, '0')).join('')}`;
}
