import { z } from 'zod';
import { text } from '../http/fields';
import { openRoute, route } from '../http/route';
import { sendBlob } from '../recorder/blobs';
import { MODEL_FILE, MODELS_PATH, modelManifest, speechModelOf } from '../speech/speechModel';
import { createRelayTicket } from '../speech/TranscriptionRelay';

/**
 * Endpoints for speech recognition. Clients download the model for recognition on the user's computer, and get tickets
 * for the online recognition.
 */
export const speech = [
  openRoute(`GET ${MODELS_PATH}/manifest.json`, {}, ({ company, request }) =>
    modelManifest(company, `https://${request.headers.host}`),
  ),

  openRoute(`GET ${MODELS_PATH}/${MODEL_FILE}`, {}, async ({ company, request }) =>
    sendBlob((await speechModelOf(company)()).blob, request),
  ),

  route('POST /api/v1/ai_notepad/transcription/tickets', { body: z.strictObject({ session_id: text }) }, () => ({
    ticket: createRelayTicket(),
  })),
];
