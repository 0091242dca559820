import './index.css';
import { Provider } from 'jotai';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { App } from './App.tsx';
import { CrashBoundary } from './components/CrashFallback.tsx';
import { ModalProvider } from './context/ModalContext.tsx';
import { ThemeProvider } from './context/ThemeContext.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');

createRoot(root).render(
  <StrictMode>
    <CrashBoundary>
      <Provider>
        <ThemeProvider>
          <ModalProvider>
            <App />
          </ModalProvider>
        </ThemeProvider>
      </Provider>
    </CrashBoundary>
  </StrictMode>,
);
