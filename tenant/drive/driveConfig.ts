/**
 * Holds the drive's limits and switches in one shared object. The config below passes on this same
 * object, not a copy, and addVersion reads its retention count at every call.
 */
export const driveSettings = {
  max_upload_mb: 10_240,
  max_download_mb: 3500,
  max_download_files: 20_000,
  version_retention_count: 20,
  trash_retention_days: 30,
  external_links_enabled: true,
  external_link_require_password: false,
  external_link_max_days: 30,
  tidy_uses_contents: true,
  tidy_daily_limit: 200,
  duplicates_uses_contents: true,
};

export const driveConfig = () => ({
  drive: {
    enabled: true,
    settings: driveSettings,
    capabilities: {
      write: true,
      destructive: true,
      chat: true,
      edit: true,
      zip_download: true,
      tidy_up: true,
      find_duplicates: true,
    },
  },
});
