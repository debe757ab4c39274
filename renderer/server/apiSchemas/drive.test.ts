import { describe, expect, it } from 'vitest';
import {
  driveAttachmentSchema,
  driveConfigSchema,
  driveExternalLinkSchema,
  driveIdSchema,
  driveItemPageSchema,
  driveItemSchema,
  driveMembershipSchema,
  drivePreviewSchema,
  driveUrlSchema,
  driveZipDownloadSchema,
} from './drive';
import { refused, same, testResponses } from './testResponses';

describe('schemas for server responses about Drive', () => {
  const item = { id: '42', drive_id: '7', name: 'Plan', kind: 'file' };
  const membership = { id: '1', principal_id: '2', principal_type: 'User', role: 'editor' };
  const link = { id: '1', public_url: 'https://a.example.com/s/1', password_required: false };
  const zip = { id: '1', status: 'ready', progress: 100, file_name: 'a.zip', byte_size: 0, file_count: 1 };
  const leftOut = { name: null, path: '/a', reason: 'scan' };
  const attachment = { id: '12', drive_id: '7', name: 'a.pdf', byte_size: 10, content_type: null };
  const settings = {
    max_upload_mb: 0.5,
    version_retention_count: 10,
    external_links_enabled: true,
    external_link_require_password: false,
    external_link_max_days: 30,
  };
  const capabilities = { write: true, destructive: true, chat: true, edit: true };
  const config = (drive: object) => ({ drive: { enabled: true, settings, capabilities, ...drive } });

  testResponses([
    ['a numeric id', driveIdSchema, 42, '42'],
    ['the id 0', driveIdSchema, 0, refused],
    ['a negative id', driveIdSchema, -1, refused],
    ['a fractional ID', driveIdSchema, 1.5, refused],
    ['an empty id', driveIdSchema, '', refused],
    ['an item with numeric ids and undeclared keys', driveItemSchema, { ...item, id: 42, drive_id: 7, extra: 1 }, item],
    ['an item without role or folder', driveItemSchema, { ...item, role: null, parent_id: null }, same],
    ['an item with an HTTP address', driveItemSchema, { ...item, url: 'http://a.example.com' }, refused],
    ['an item of negative size', driveItemSchema, { ...item, byte_size: -1 }, refused],
    [
      'a page with undeclared keys at every level',
      driveItemPageSchema,
      { items: [{ ...item, extra: 1 }], pagination: { page: 1, total_pages: 1, total_count: 1, extra: 1 }, extra: 1 },
      { items: [item], pagination: { page: 1, total_pages: 1, total_count: 1 } },
    ],
    [
      'a page with an unknown role and an item that can’t be read',
      driveItemPageSchema,
      { items: [{ ...item, role: 'owner' }, { id: 43 }], pagination: { page: 1, total_pages: 1, total_count: 2 } },
      { items: [{ ...item, role: 'owner' }], pagination: { page: 1, total_pages: 1, total_count: 2 } },
    ],
    ['a configuration', driveConfigSchema, config({}), same],
    ['a configuration without capabilities', driveConfigSchema, config({ capabilities: undefined }), refused],
    [
      'a configuration with an upload limit of 0',
      driveConfigSchema,
      config({ settings: { ...settings, max_upload_mb: 0 } }),
      refused,
    ],
    ['the longest preview', drivePreviewSchema, { preview: { kind: 'text', text: 'a'.repeat(262_144) } }, same],
    [
      'a preview that is too long',
      drivePreviewSchema,
      { preview: { kind: 'text', text: 'a'.repeat(262_145) } },
      refused,
    ],
    ['a member', driveMembershipSchema, membership, same],
    ['a member with an unknown role', driveMembershipSchema, { ...membership, role: 'owner' }, same],
    ['an external link', driveExternalLinkSchema, link, same],
    ['an external link without address', driveExternalLinkSchema, { ...link, public_url: undefined }, refused],
    [
      'a zip without address',
      driveZipDownloadSchema,
      { ...zip, url: null },
      { ...zip, left_out: [], left_out_count: 0 },
    ],
    ['a zip with an HTTP address', driveZipDownloadSchema, { ...zip, url: 'http://a.example.com' }, refused],
    ['a zip with a progress of more than 100 percent', driveZipDownloadSchema, { ...zip, progress: 100.5 }, refused],
    [
      'the maximum number of left-out files',
      driveZipDownloadSchema,
      { ...zip, left_out: Array(100).fill(leftOut), left_out_count: 120 },
      same,
    ],
    ['too many left-out files', driveZipDownloadSchema, { ...zip, left_out: Array(101).fill(leftOut) }, refused],
    [
      'an attached file',
      driveAttachmentSchema,
      { id: 12, drive_id: 7, name: 'a.pdf', byte_size: 10, extra: 1 },
      attachment,
    ],
    [
      'an attached file whose name is too long',
      driveAttachmentSchema,
      { ...attachment, name: 'a'.repeat(256) },
      refused,
    ],
    [
      'an attached file whose ID is too large for a number',
      driveAttachmentSchema,
      { ...attachment, id: 2 ** 53 },
      refused,
    ],
  ]);

  it.each([['https://name:word@a.example.com'], ['/relative'], [7], [null]])(
    'rejects the invalid Drive URL %s',
    (address) => {
      expect(driveUrlSchema.safeParse(address).error?.issues).toMatchObject([{ message: 'Invalid Drive URL' }]);
    },
  );
});
