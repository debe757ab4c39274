import { hasPeerPackage } from '../askAi/voice/peerPackage';
import { transcribeCaller } from '../askAi/voice/transcribeCaller';
import { closeVoiceSession, findVoiceSession, openVoiceSession } from '../askAi/voice/voiceSessions';
import { CABLE_PATH } from '../cable/CableService';
import { createCableToken } from '../cable/cableTokens';
import { Reply } from '../http/Reply';
import { rawBytes } from '../http/readBody';
import { refuse } from '../http/refuse';
import { openRoute, route } from '../http/route';

const base = '/api/v1/ask_ai';
const LINE = `${base}/voice/line`;

/**
 * Endpoints for voice sessions with the assistant. Each session has a WebRTC connection for the sound, and a WebSocket
 * channel for questions and answers.
 */
export const askAiVoice = [
  route(`POST ${base}/voice_token`, {}, ({ company, me }) => {
    if (!hasPeerPackage()) refuse(503, 'voice_unavailable', 'Voice mode is not available right now.');
    const { id, token } = openVoiceSession(company, me);
    return {
      data: {
        token,
        session_id: id,
        connections: {
          openai_realtime: { sdp_endpoint: `https://${company.host}${LINE}` },
          actioncable: { url: `wss://${company.host}${CABLE_PATH}`, cable_token: createCableToken(company, me) },
        },
        language_preferences: { preferred_language: 'en' },
      },
    };
  }),

  route(`POST ${base}/voice/sessions/:session/end`, {}, ({ company, me, params }) => {
    closeVoiceSession(company, me, params.session ?? '');
    return { success: true };
  }),

  openRoute(`POST ${LINE}`, { body: rawBytes }, async ({ company, request, body }) => {
    const session = findVoiceSession(company, ({ token }) => request.headers.authorization === `Bearer ${token}`);
    if (!session) return refuse(401, 'unauthorized', 'This talk is over.');
    const { answer, hangUp } = await transcribeCaller(body.toString('utf8'));
    session.hangUp = hangUp;
    // Hangs up if the user has ended the voice session while the connection was being opened.
    if (!findVoiceSession(company, (each) => each === session)) hangUp();
    return new Reply(201, answer, { 'content-type': 'application/sdp' });
  }),
];
