/*
 * Runs checkChatUploads on files that break several limits at once, so that the expected reason
 * shows which check comes first. Plain objects stand in for File, and each row sets only the
 * limits it is about.
 */
import { expect, it } from 'vitest';
import { checkChatUploads } from './checkChatUploads';

const MB = 1024 * 1024;
const rules = {
  allowedExtensions: ['.png'],
  refusedExtensions: { '.exe': 'No programs.' },
  unsupportedExtensionMessage: '',
};
/**
 * The upper-case name shows that the case of an extension makes no difference.
 */
const program = { name: 'SETUP.EXE' };
const script = { name: 'run.bat' };
/**
 * Above the default video limit of 500 MB.
 */
const video = { name: 'a.mp4', type: 'video/mp4', size: 600 * MB };
/**
 * One megabyte above the default file limit.
 */
const scan = { name: 'a.pdf', type: 'application/pdf', size: 26 * MB };

// Existing files count too: 8 + 3 = 11 is too many, while 9 + 1 = 10 is allowed.
it.each([
  ['the number of files before anything else', [program, script, scan], { existingCount: 8 }, 'too_many', []],
  ['that ten files are allowed', [scan], { existingCount: 9, maxFileMb: 30 }, null, []],
  [
    'for all blocked file types if there are no rules',
    [scan, program, script],
    {},
    'blocked_extension',
    [program, script],
  ],
  ['for the first file that the rules refuse', [program, script], { rules }, 'refused_extension', [program]],
  ['the size of a video before the size of a file', [scan, video], {}, 'video_too_large', [video]],
  ['that a large video is allowed if only files have a size limit', [video], { maxVideoMb: 0 }, null, []],
  ['the size of a file', [scan], {}, 'file_too_large', [scan]],
  ['that a large file is allowed if there is no size limit', [scan], { maxFileMb: 0 }, null, []],
  ['that a file without name and size is allowed', [{}], {}, null, []],
])('before files are added to a message, checks %s', (_name, files, limits, reason, blocked) => {
  expect(checkChatUploads<object>(files, limits)).toMatchObject({ ok: reason === null, reason, blocked });
});

it('returns the tenant’s message for a refused file type', () => {
  expect(checkChatUploads([program], { rules }).message).toBe('No programs.');
});
