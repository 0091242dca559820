import { answerPage } from '../code/beside-page.ts';
import { drawDiagram } from './draw-diagram.ts';

// The layout engine has taken the messages of the worker for itself.
self.onmessage = null;
answerPage(drawDiagram);
