/*
 * Reduces a chat attachment to a picker file, with fallbacks for an empty name or size.
 */
import type { Attachment } from '../../server/chatAdapters/records';
import type { PickerFile } from '../state/driveState';

export const toPickerFile = ({ id, name, size }: Partial<Pick<Attachment, 'id' | 'name' | 'size'>>): PickerFile => ({
  id: String(id),
  name: name || 'File',
  size: Number(size) || 0,
});
