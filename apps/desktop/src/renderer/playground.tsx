import './index.css';
import { Provider } from 'jotai';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { ThemeProvider } from './context/ThemeContext.tsx';
import { ensureMockBridge } from './playground/mock-bridge.ts';
import { PlaygroundApp } from './playground/PlaygroundApp.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');

ensureMockBridge();
createRoot(root).render(
  <StrictMode>
    <Provider>
      <ThemeProvider>
        <PlaygroundApp />
      </ThemeProvider>
    </Provider>
  </StrictMode>,
);
