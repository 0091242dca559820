import '../../../apps/desktop/src/renderer/index.css';
