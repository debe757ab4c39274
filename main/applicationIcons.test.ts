import { existsSync } from 'node:fs';
import { expect, it, vi } from 'vitest';
import { overlayIconImage, resolveDockIconPath, trayIconImage, windowIconPath } from './applicationIcons';
import { resourcesFolder } from './startup/hostPaths';
import { nativeImage } from './testing/fakeElectron';

vi.mock('electron', () => import('./testing/fakeElectron'));

type FakeImage = ReturnType<typeof nativeImage.createFromPath>;
const describeImage = (image: unknown) => {
  const { path, template, size } = image as FakeImage;
  return { name: path.slice(resourcesFolder.length + 1), template, size };
};

it.each([
  ['darwin', [], { name: 'trayTemplate.png', template: true, size: null }],
  ['win32', [], { name: 'icon.ico', template: false, size: null }],
  ['linux', [], { name: '16x16.png', template: false, size: { width: 16, height: 16 } }],
  ['darwin', ['trayTemplate.png'], { name: '16x16.png', template: false, size: { width: 16, height: 16 } }],
] as const)('chooses the tray image on %s when the files %j are missing', (platform, missing, expected) => {
  nativeImage.setMissing([...missing]);
  expect(describeImage(trayIconImage(resourcesFolder, platform))).toEqual(expected);
});

it('every icon that the host uses exists', () => {
  nativeImage.setMissing([]);
  const paths = [
    resolveDockIconPath(),
    windowIconPath(resourcesFolder, 'win32'),
    windowIconPath(resourcesFolder, 'linux'),
    ...(['darwin', 'win32', 'linux'] as const).map((platform) => pathOf(trayIconImage(resourcesFolder, platform))),
    pathOf(overlayIconImage(resourcesFolder)),
  ];
  expect(paths.filter((path) => !path || !existsSync(path))).toEqual([]);
});

function pathOf(image: unknown): string {
  return (image as FakeImage).path;
}
