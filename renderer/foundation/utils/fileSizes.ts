export const MEGABYTE = 1_048_576;
/** Whatever a tenant allows. */
export const maxUploadBytes = 2 * 1024 * MEGABYTE;

const units = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB'];

export function formatFileSize(bytes: number, decimals = 2): string {
  if (!bytes) return '0 Bytes';
  const power = Math.floor(Math.log(bytes) / Math.log(1024));
  const amount = Number((bytes / 1024 ** power).toFixed(Math.max(decimals, 0)));
  return `${amount} ${units[power] ?? 'Bytes'}`;
}
