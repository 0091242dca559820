import { answerPage } from './beside-page.ts';
import { Colorist } from './colorist.ts';

const colorist = new Colorist();
answerPage(colorist.answer);
