import { cpSync, mkdirSync, mkdtempSync, realpathSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { linkStorageFolders, renewStorageLinks } from './linkStorageFolders';

it('the links in a copied data folder lead to the storage of the copy, not of the original', () => {
  const root = realpathSync(mkdtempSync(join(tmpdir(), 'storage-')));
  const [old, copy] = [join(root, 'old'), join(root, 'copy')] as const;
  for (const name of ['Local Storage', 'Cache']) mkdirSync(join(old, 'Chromium/Default', name), { recursive: true });
  linkStorageFolders(old);
  writeFileSync(join(old, 'Local Storage/own'), '');
  cpSync(old, copy, { recursive: true, verbatimSymlinks: true });
  for (const folder of [copy, old]) {
    renewStorageLinks(folder);
    const shown = ['Local Storage', 'Cache'].map((name) => realpathSync(join(folder, name)));
    expect(shown).toEqual([join(folder, 'Chromium/Default/Local Storage'), join(folder, 'Chromium/Default/Cache')]);
  }
});
