import './index.css';
import { Provider } from 'jotai';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { ThemeProvider } from './context/ThemeContext.tsx';
import { ensureMockBridgeApi } from './playground/mock-utils.ts';
import { PlaygroundApp } from './playground/PlaygroundApp.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');

ensureMockBridgeApi();
createRoot(root).render(
  <StrictMode>
    <Provider>
      <ThemeProvider>
        <PlaygroundApp />
      </ThemeProvider>
    </Provider>
  </StrictMode>,
);
