import { appLanguageLocale } from '../dates/formatInZone';

export const MEGABYTE = 1_048_576;
/** The largest file that can be sent in a chat, even if a tenant allows more. */
export const maxUploadBytes = 2 * 1024 * MEGABYTE;

const units = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB'];

export function formatFileSize(bytes: number, decimals = 2): string {
  if (!bytes) return '0 Bytes';
  const power = Math.floor(Math.log(bytes) / Math.log(1024));
  const amount = (bytes / 1024 ** power).toLocaleString(appLanguageLocale() ?? 'en', {
    maximumFractionDigits: Math.max(decimals, 0),
    useGrouping: false,
  });
  return `${amount} ${units[power] ?? 'Bytes'}`;
}
