import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { startApp } from '@zentrove/test-kit/app-driver';
import { temporaryHome } from '@zentrove/test-kit/temporary-home';
import { test } from 'vitest';

test('look', async () => {
  using home = temporaryHome();
  const bodies: number[] = [];
  const server = createServer(async (request, response) => {
    let size = 0;
    for await (const part of request) size += (part as Buffer).length;
    bodies.push(size);
    response.end('{"text":"Hello there"}');
  });
  await new Promise<void>((r) => server.listen(0, '127.0.0.1', r));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  await using app = await startApp({ home, env: { ZENTROVE_DICTATION_GATEWAY_BASE_URL: url } });
  const seen = await app.page.evaluate(async () => {
    const b = (globalThis as any).windowBridge;
    const id = await b.getWindowWorkspace();
    const out: any = {};
    const pushes: any[] = [];
    b.onLabelsChanged((w: any) => pushes.push(['labels', w]));
    b.onStatusesChanged((w: any) => pushes.push(['statuses', w]));
    b.onAutomationsChanged?.((w: any) => pushes.push(['automations', w]));
    const run = async (name: string, ...args: any[]) => {
      const t = Date.now();
      let r: any;
      try { r = await b[name](...args); } catch (e: any) { r = 'REJECTED ' + e.message; }
      const s = JSON.stringify(r) ?? 'undefined';
      out[`${name}(${JSON.stringify(args).slice(0, 60)})`] = `${Date.now() - t}ms ${s.length} ${s.slice(0, 160)}`;
      return r;
    };
    await run('getElevenLabsConfigured');
    await run('transcribeDictationAudio', new Uint8Array(300000), 'audio/webm');
    await run('listStatuses', id);
    const st = await run('listStatuses', id);
    await run('reorderStatuses', id, st.map((s: any) => s.id).reverse());
    const l = await run('createLabel', id, { name: 'Urgent', color: 'info' });
    await run('listLabels', id);
    await run('deleteLabel', id, l.id);
    await run('listViews', id);
    await run('saveViews', id, []);
    await run('saveViews', id, 'nonsense');
    await run('saveViews', id, null);
    await run('listViews', id);
    const c = document.createElement('canvas'); c.width = 1000; c.height = 500;
    c.getContext('2d')!.fillRect(0, 0, 500, 500);
    const png = c.toDataURL('image/png').split(',')[1];
    await run('writeWorkspaceImage', id, './icon.png', png, 'image/png');
    await run('readWorkspaceImage', id, 'icon.png');
    await run('getWorkspaces');
    await run('getToolIconMappings');
    await run('getLogoUrl', 'https://github.com/x', 'github');
    await run('getAppTheme');
    const presets = await run('loadPresetThemes');
    out.presets = presets.map((p: any) => p.id).join();
    await run('loadPresetTheme', '../config');
    for (const n of ['getColorTheme', 'getAllWorkspaceThemes', 'getNotificationsEnabled', 'getAutoCapitalisation', 'getSendMessageKey', 'getDictationToggleShortcut', 'getSpellCheck', 'getKeepAwakeWhileRunning', 'getRichToolDescriptions']) await run(n);
    for (const n of ['setNotificationsEnabled', 'setKeepAwakeWhileRunning', 'setSpellCheck']) await run(n, true);
    await run('getAutomationHistory', id, 'x');
    await run('getAutomationLastExecuted', id);
    await run('setAutomationEnabled', id, 'LabelAdd', 0, true);
    await run('testAutomation', { workspaceId: id, actions: [] });
    // hostile
    for (const n of ['testAutomation','setAutomationEnabled','duplicateAutomation','deleteAutomation','getAutomationHistory','getAutomationLastExecuted','listStatuses','reorderStatuses','listLabels','createLabel','deleteLabel','listViews','readWorkspaceImage','writeWorkspaceImage','getLogoUrl','loadPresetTheme','getWorkspaceColorTheme','setWorkspaceColorTheme','broadcastThemePreferences','broadcastWorkspaceThemeChange','transcribeDictationAudio'])
      { await run(n); await run(n, { a: 1 }, null, [1]); await run(n, id, { a: 1 }, { b: 2 }, null); }
    out.pushes = JSON.stringify(pushes);
    await b.setWorkspaceColorTheme(id, presets.find((p: any) => p.id !== 'default')?.id);
    return out;
  });
  for (const [k, v] of Object.entries(seen)) console.log(k, '=>', v);
  console.log('bodies', bodies);
  await app.page.reload();
  await app.page.waitForTimeout(2500);
  for (const colorScheme of ['light', 'dark'] as const) {
    await app.page.emulateMedia({ colorScheme });
    await app.page.waitForTimeout(500);
    await app.page.screenshot({ path: `/tmp/ee-${colorScheme}.png` });
  }
  server.close();
}, 300_000);
