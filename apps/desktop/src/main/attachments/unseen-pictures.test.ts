import sharp from 'sharp';
import { expect, test } from 'vitest';
import { drawUnseenPictures } from './unseen-pictures.ts';

test('the model sees whatever picture the user sees', async () => {
  const draw = () => sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } });
  const contents = {
    'scan.tiff': await draw().tiff().toBuffer(),
    'drawing.svg': Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="60" height="40"/>'),
    'photo.jpg': await draw().jpeg().toBuffer(),
    'page.png': Buffer.from('<p>Not found</p>'),
  };
  const attachments = Object.entries(contents).map(([name, content]) => ({
    ...{ type: 'image' as const, path: '', name, mimeType: 'image/x', size: content.length },
    base64: content.toString('base64'),
  }));
  const [scan, drawing, ...others] = await drawUnseenPictures(attachments);
  for (const one of [scan, drawing]) {
    const facts = await sharp(Buffer.from(one?.base64 ?? '', 'base64')).metadata();
    expect(facts).toMatchObject({ format: 'png', width: 60, height: 40 });
  }
  expect(others).toEqual(attachments.slice(2));
});
