import { z } from 'zod';
import { text } from '../http/fields';
import { openRoute, route } from '../http/route';
import { sendBlob } from '../recorder/blobs';
import { MODEL_FILE, MODELS_PATH, modelManifest, speechModelOf } from '../speech/speechModel';
import { giveTicket } from '../speech/TranscriptionRelay';

/**
 * Speech recognition. Provides the model for the client's local engine, and tickets for connections to the online
 * engine.
 */
export const speech = [
  openRoute(`GET ${MODELS_PATH}/manifest.json`, {}, ({ company, request }) =>
    modelManifest(company, `https://${request.headers.host}`),
  ),

  openRoute(`GET ${MODELS_PATH}/${MODEL_FILE}`, {}, async ({ company, request }) =>
    sendBlob((await speechModelOf(company)()).blob, request),
  ),

  route('POST /api/v1/ai_notepad/transcription/tickets', { body: z.strictObject({ session_id: text }) }, () => ({
    ticket: giveTicket(),
  })),
];
