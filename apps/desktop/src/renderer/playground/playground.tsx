import '../index.css';
import { Provider } from 'jotai';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { Toaster } from '../start/toaster.tsx';
import { ThemeProvider } from '../theme/ThemeContext.tsx';
import { ensureMockBridgeApi } from './mocks.ts';
import { PlaygroundApp } from './PlaygroundApp.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');

ensureMockBridgeApi();
createRoot(root).render(
  <StrictMode>
    <Provider>
      <ThemeProvider>
        <PlaygroundApp />
        <Toaster />
      </ThemeProvider>
    </Provider>
  </StrictMode>,
);
