import { expect, it } from 'vitest';
import { checkChatUploads } from './checkChatUploads';

const MB = 1024 * 1024;
const rules = {
  allowedExtensions: ['.png'],
  refusedExtensions: { '.exe': 'No programs.' },
  unsupportedExtensionMessage: '',
};
const program = { name: 'SETUP.EXE' };
const script = { name: 'run.bat' };
const video = { name: 'a.mp4', type: 'video/mp4', size: 600 * MB };
const scan = { name: 'a.pdf', type: 'application/pdf', size: 26 * MB };

it.each([
  ['too many, before anything else', [program, script, scan], { existingCount: 8 }, 'too_many', []],
  ['ten', [scan], { existingCount: 9, maxFileMb: 30 }, null, []],
  ['all blocked ones without rules', [scan, program, script], {}, 'blocked_extension', [program, script]],
  ['the first refused one with rules', [program, script], { rules }, 'refused_extension', [program]],
  ['a large video before a large file', [scan, video], {}, 'video_too_large', [video]],
  ['a video without a limit, whatever holds for files', [video], { maxVideoMb: 0 }, null, []],
  ['a large file', [scan], {}, 'file_too_large', [scan]],
  ['a large file without a limit', [scan], { maxFileMb: 0 }, null, []],
  ['a file without name or size', [{}], {}, null, []],
])('checks %s', (_name, files, limits, reason, blocked) => {
  expect(checkChatUploads<object>(files, limits)).toMatchObject({ ok: reason === null, reason, blocked });
});

it('returns the tenant’s message for a refused file type', () => {
  expect(checkChatUploads([program], { rules }).message).toBe('No programs.');
});
