/*
 * Builds drives, items, pages and configurations for tests. The overrides are spread last, so they
 * win over the defaults.
 */
import type { Drive, DriveConfig, DriveItem, DriveItemPage } from '../state/driveState';

export const aDrive = (id: string, changes: Partial<Drive> = {}): Drive => ({
  id,
  name: `Drive ${id}`,
  kind: 'shared',
  role: 'editor',
  ...changes,
});

export const aDriveItem = (id: string, changes: Partial<DriveItem> = {}): DriveItem => ({
  id,
  drive_id: '1',
  parent_id: null,
  name: `File ${id}`,
  kind: 'file',
  content_type: 'text/plain',
  byte_size: 10,
  current_version_id: `v${id}`,
  role: 'editor',
  ...changes,
});

/**
 * Without `total_pages`, the page is the last one: page 2 gives 2 of 2. `total_count` counts just
 * the items passed in.
 */
export const aDrivePage = (items: DriveItem[], page = 1, total_pages = page): DriveItemPage => ({
  items,
  pagination: { page, total_pages, total_count: items.length },
});

/**
 * Overrides are merged per section, so changing one capability keeps the others. `tidy_up` is
 * absent unless a test passes it.
 */
export const aDriveConfig = (
  capabilities: Partial<DriveConfig['capabilities']> = {},
  settings: Partial<DriveConfig['settings']> = {},
): DriveConfig => ({
  enabled: true,
  settings: {
    max_upload_mb: 5120,
    version_retention_count: 10,
    external_links_enabled: true,
    external_link_require_password: false,
    external_link_max_days: 30,
    ...settings,
  },
  capabilities: { write: true, destructive: true, chat: true, edit: true, zip_download: true, ...capabilities },
});
