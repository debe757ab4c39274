import { filledTextOrNull, isPayload, type Payload, payloadOrEmpty } from '../../server/chatAdapters/valueRules';

/** The server's response to the start of a voice conversation. */
export interface VoiceGrant {
  sessionId: string;
  token: string;
  sdpEndpoint: string;
  cableAddress: string;
  cableToken: string;
  language: string;
  /** Settings for the speech recognition service. They are passed on unchanged. */
  sessionConfig: Payload | null;
}

/** Reads the server's response to the start of a voice conversation. Null when required data is missing. */
export function toVoiceGrant(data: unknown): VoiceGrant | null {
  const grant = payloadOrEmpty(data);
  const connections = payloadOrEmpty(grant.connections);
  const speech = payloadOrEmpty(connections.openai_realtime);
  const cable = payloadOrEmpty(connections.actioncable);
  const sessionId = filledTextOrNull(grant.session_id);
  const token = filledTextOrNull(grant.token);
  const sdpEndpoint = filledTextOrNull(speech.sdp_endpoint) ?? filledTextOrNull(speech.url);
  const cableAddress = filledTextOrNull(cable.url);
  const cableToken = filledTextOrNull(cable.cable_token);
  if (!sessionId || !token || !sdpEndpoint || !cableAddress || !cableToken) return null;
  return {
    sessionId,
    token,
    sdpEndpoint,
    cableAddress,
    cableToken,
    language: filledTextOrNull(payloadOrEmpty(grant.language_preferences).preferred_language) ?? 'en',
    sessionConfig: isPayload(grant.session_config) ? grant.session_config : null,
  };
}
