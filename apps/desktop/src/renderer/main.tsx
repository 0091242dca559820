import './index.css';
import { TooltipProvider } from '@zentrove/ui';
import { Provider, useAtomValue } from 'jotai';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { App } from './App.tsx';
import { windowWorkspaceIdAtom } from './atoms/workspace.ts';
import { CrashFallback } from './components/CrashFallback.tsx';
import { ErrorBoundary } from './components/ErrorBoundary.tsx';
import { Toaster } from './components/ui/toaster.tsx';
import { ModalProvider } from './context/ModalContext.tsx';
import { ThemeProvider } from './context/ThemeContext.tsx';
import { startCrashReporting } from './lib/crash-reporting.ts';
import { isLinux } from './lib/platform.ts';

startCrashReporting();
// Few Linux systems have letters of their own for the window. Fetched while the host answers, ours stand from the start.
if (isLinux) void document.fonts.load('1em "Inter Variable"');

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');

createRoot(root).render(
  <StrictMode>
    <ErrorBoundary fallback={() => <CrashFallback />}>
      <Provider>
        <Root />
      </Provider>
    </ErrorBoundary>
  </StrictMode>,
);

function Root() {
  const activeWorkspaceId = useAtomValue(windowWorkspaceIdAtom);
  return (
    <ThemeProvider activeWorkspaceId={activeWorkspaceId}>
      <ModalProvider>
        <TooltipProvider delayDuration={0}>
          <App />
        </TooltipProvider>
      </ModalProvider>
      <Toaster />
    </ThemeProvider>
  );
}
