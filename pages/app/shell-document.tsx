import { QueryClientProvider } from '@tanstack/react-query';
import { type AnyRouter, RouterProvider } from '@tanstack/react-router';
import { useEffect } from 'react';
import { startInputModeWatch } from '~/runtime/appearance/input-mode';
import { useTheme } from '~/runtime/appearance/theme';
import { queryClient } from '~/runtime/books/query-cache';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { RuntimeProvider } from '~/runtime/session/runtime-provider';
import { StartGate } from './gate/start-gate';

const toastHost = new LaterPart(async () => (await import('~/kit/toast/toast-host')).ToastHost);

/**
 * The frame that every page has around its screens. The router starts inside the gate: a route that asks the books
 * while it loads needs to know which ones.
 */
export function ShellDocument({ router }: { router: AnyRouter }) {
  return (
    <QueryClientProvider client={queryClient}>
      <StartGate goTo={href => router.navigate({ href, replace: true })}>
        <RuntimeProvider>
          <RouterProvider router={router} />
        </RuntimeProvider>
      </StartGate>
      <AppearanceWatch />
      <ToastHosts />
    </QueryClientProvider>
  );
}

function ToastHosts() {
  const ToastHost = useLaterPart(toastHost);
  return (
    ToastHost && (
      <>
        <ToastHost name="page" />
        <ToastHost name="saving" durationMs={10_000} />
      </>
    )
  );
}

/** Follows the colours chosen in other windows, and whether fingers or keys drive the page. */
function AppearanceWatch() {
  useTheme();
  useEffect(startInputModeWatch, []);
  return null;
}
