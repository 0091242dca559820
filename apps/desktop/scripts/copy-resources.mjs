// @ts-check
import { copyFileSync, cpSync, rmSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { buildCopyFilter } from '../../../scripts/sync.mjs';

/** Fills `dist/resources/` anew with the files that ship beside the host. It runs in the app's folder. */
export function copyResources() {
  rmSync('dist/resources', { recursive: true, force: true });
  cpSync('resources', 'dist/resources', { recursive: true, filter: buildCopyFilter });
  console.log('✓ Copied resources/ → dist/resources/');

  const parser = 'powershell-parser.ps1';
  try {
    copyFileSync(`../../packages/shared/src/permissions/powershell/${parser}`, `dist/resources/${parser}`);
    console.log(`✓ Copied ${parser} → dist/resources/`);
  } catch {
    console.log(`⚠ ${parser} copy skipped (not critical on non-Windows)`);
  }
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) copyResources();
