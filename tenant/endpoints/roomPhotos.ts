/*
 * Serves a stored room photo with its own content type, lets clients reuse it for a day (86400
 * seconds), and answers 404 when there is none.
 */
import { findRoomPhoto } from '../chat/roomPhotos';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { openRoute } from '../http/route';

export const roomPhotos = [
  openRoute('GET /room_photos/:photo', {}, ({ company, params }) => {
    const photo = findRoomPhoto(company, Number(params.photo));
    if (!photo) return refuse(404, 'not_found', 'There is no such picture.');
    return new Reply(200, photo.bytes, { 'content-type': photo.type, 'cache-control': 'max-age=86400' });
  }),
];
