import { startApp } from '@zentrove/test-kit/app-driver';
import { temporaryHome } from '@zentrove/test-kit/temporary-home';
import { strToU8, zipSync } from 'fflate';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import type { WindowBridgeApi } from '#contract';

test('a window keeps files with a chat, shows them, and hears of what comes into its folder', async () => {
  using home = temporaryHome();
  const picture = sharp({ create: { width: 3000, height: 2000, channels: 3, background: 'teal' } });
  const photo = home.write('photo #1.jpg', await picture.jpeg().toBuffer());
  const relation = '<Relationship Id="r1" Type="x/worksheet" Target="sheet.xml"/>';
  const workbook = {
    'xl/workbook.xml': '<workbook><sheets><sheet name="Costs" r:id="r1"/></sheets></workbook>',
    'xl/_rels/workbook.xml.rels': `<Relationships>${relation}</Relationships>`,
    'xl/sheet.xml': '<worksheet><sheetData><row><c><v>42</v></c></row></sheetData></worksheet>',
  };
  const files = Object.entries(workbook).map(([name, text]) => [name, strToU8(text)]);
  const sheet = home.write('costs.xlsx', Buffer.from(zipSync(Object.fromEntries(files))));

  await using app = await startApp({ home });
  const seen = await app.page.evaluate(
    async (paths) => {
      const { windowBridge } = globalThis as unknown as { windowBridge: WindowBridgeApi };
      const workspaceId = (await windowBridge.getWindowWorkspace()) ?? '';
      const { id } = await windowBridge.createSession(workspaceId);
      const told = new Promise((resolve) => windowBridge.onSessionFilesChanged(resolve));
      await windowBridge.watchSessionFiles(id);
      const stored = [];
      for (const path of paths) {
        const attachment = await windowBridge.readFileAttachment(path);
        if (attachment) stored.push(await windowBridge.storeAttachment(id, attachment));
      }
      const [photo, sheet] = stored;
      const image = new Image();
      image.src = `thumbnail://thumb/${encodeURIComponent(photo?.storedPath ?? '')}`;
      await image.decode();
      return {
        isTold: (await told) === id,
        imageWidth: image.naturalWidth,
        text: await windowBridge.readFile(sheet?.markdownPath ?? ''),
        folders: (await windowBridge.getSessionFiles(id)).map(({ name }) => name),
      };
    },
    [photo, sheet],
  );
  expect(seen).toEqual({
    isTold: true,
    imageWidth: 64,
    text: '## Costs\n\n| 42 |\n| --- |',
    folders: ['attachments'],
  });
});
