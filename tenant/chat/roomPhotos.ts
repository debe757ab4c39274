/*
 * Keeps at most one picture per room in memory, separately for each company. Saving replaces the
 * room's entry, and its address contains the photo's id.
 */
import { z } from 'zod';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Room } from '../company/records';
import { refuse } from '../http/refuse';

interface RoomPhoto {
  /** Part of the URL. Each new photo has a new id, because clients cache images by URL. */
  id: number;
  bytes: Buffer;
  type: string;
}

const photos = perCompany(() => new Map<Room, RoomPhoto>());

export const roomPhotoRules = { photo: z.instanceof(File).optional() };

export async function saveRoomPhoto(company: Company, room: Room, photo: File): Promise<void> {
  // Checks only the type that the upload declares, not its bytes.
  if (!photo.type.startsWith('image/')) refuse(422, 'invalid_photo', 'This file is no picture.');
  photos(company).set(room, {
    id: company.nextId(),
    bytes: Buffer.from(await photo.arrayBuffer()),
    type: photo.type,
  });
}

export function roomPhotoAddress(company: Company, room: Room): string | null {
  const photo = photos(company).get(room);
  return photo ? `${company.address}/room_photos/${photo.id}` : null;
}

/**
 * Searches only current photos, so after a room's photo 120 is replaced by 135, id 120 gives
 * undefined.
 */
export const findRoomPhoto = (company: Company, id: number): RoomPhoto | undefined =>
  [...photos(company).values()].find((photo) => photo.id === id);
