import './worker-document.ts';
import { answerPage } from '../code/beside-page.ts';
import { parseMarkdown } from './parse-markdown.ts';

answerPage(parseMarkdown);
