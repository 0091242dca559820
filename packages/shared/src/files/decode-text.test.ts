import { expect, test } from 'vitest';
import { decodeText } from './decode-text.ts';

const hex = (text: string) => Buffer.from(text.replaceAll(' ', ''), 'hex');

test.each([
  ['en', '4d fc 6c 6c 65 72 3b 31 32 2c 35 30 20 80', 'Müller;12,50 €', 'Windows'],
  [
    'en',
    '64 e9 6a e0 20 3b 76 6f 69 6c e0 3b 70 e4 e4 3b bf 71 75 e9 3f',
    'déjà ;voilà;pää;¿qué?',
    'Windows',
  ],
  ['en', '4d 9f 6c 6c 65 72 3b 64 8e 6a 88 20 76 75', 'Müller;déjà vu', 'an older Mac'],
  ['en', 'a3 f3 64 9f 3b 7a 6f 73 74 61 b3', 'Łódź;został', 'Windows in Poland'],
  [
    'en',
    '49 6d 69 ea 3b af f3 b3 e6 3b a3 f3 64 9f 3b 8c 77 69 ea 74 79 3b b9 ea 3b 31 30 20 7a b3',
    'Imię;Żółć;Łódź;Święty;ąę;10 zł',
    'the same, full of them',
  ],
  ['cs', '6b f9 f2 3b f8 65 e8', 'kůň;řeč', 'Windows in the country of the user'],
  ['en', 'cf f0 e8 e2 e5 f2 3b ec e8 f0', 'Привет;мир', 'Windows in Russia'],
  ['en', '96 bc 91 4f 3b 82 b1 82 f1 82 c9 82 bf 82 cd', '名前;こんにちは', 'Windows in Japan'],
  ['en', 'c4 e3 ba c3 3b ca c0 bd e7', '你好;世界', 'Windows in China'],
  ['zh-Hant', 'a5 78 c6 57 3b aa ed ae e6', '台灣;表格', 'Windows in Taiwan'],
  ['en', 'ef bb bf 4d c3 bc 6c 6c 65 72', 'Müller', 'UTF-8 with a mark'],
  ['en', '4d c3 bc 6c 6c 65 72 3b 4a c3 b6 72 67 3b 53 c3', 'Müller;Jörg;S\uFFFD', 'UTF-8 that was cut off'],
  ['en', 'ff fe 4d 00 fc 00', 'Mü', 'UTF-16'],
  ['en', 'fe ff 00 4d 00 fc', 'Mü', 'UTF-16, the other way round'],
  ['en', '4d 00 fc 00 3b 00 31 00', 'Mü;1', 'UTF-16 without a mark'],
  ['en', '89 50 4e 47 0d 0a 1a 0a', undefined, 'a picture'],
  ['en', '50 4b 03 04 00 00 41 42', undefined, 'an archive'],
])('with the language "%s", %s is %j, as of %s', (language, bytes, text, _program) => {
  expect(decodeText(hex(bytes), language)).toBe(text);
});
