/*
 * Opens a WebRTC connection that carries the microphone's audio out and brings recognition events
 * back as JSON over a data channel. The setup is a single HTTP exchange: an offer with the
 * device's addresses is posted, and the response is the remote answer. Listeners learn when the
 * channel is open, which events arrive and when the connection is lost, while a failed setup only
 * rejects `connected`.
 */
import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';
import type { VoiceGrant } from './voiceGrant';

const GATHERING_MS = 5000;

interface Listeners {
  onReady: () => void;
  onEvent: (event: Payload) => void;
  onLost: () => void;
}

/** Resolves when WebRTC has found the network addresses of this device, or after a time limit. */
const gathered = (peer: RTCPeerConnection) =>
  new Promise<void>((resolve) => {
    const check = () => {
      if (peer.iceGatheringState === 'complete') resolve();
    };
    peer.addEventListener('icegatheringstatechange', check);
    setTimeout(resolve, GATHERING_MS);
    // Gathering may already be complete, and then no further event would come. If the time limit
    // fires later, it has no effect, because a promise settles only once.
    check();
  });

/**
 * Gives null for invalid JSON and for values that are not a payload, so the caller can skip such a
 * message instead of throwing in the event handler.
 */
function parseEvent(data: unknown): Payload | null {
  try {
    const event: unknown = JSON.parse(String(data));
    return isPayload(event) ? event : null;
  } catch {
    return null;
  }
}

/** Sends the microphone's audio to the speech recognition service, which returns the text. */
export function openRealtimeConnection(grant: VoiceGrant, microphone: MediaStream, listeners: Listeners) {
  const peer = new RTCPeerConnection();
  for (const track of microphone.getAudioTracks()) peer.addTrack(track, microphone);
  // The channel has to exist before the offer is created, so that the offer includes it.
  const events = peer.createDataChannel('oai-events');
  events.onopen = () => {
    // A data channel can't send before it is open, so the settings wait until here. They go out
    // before the listener is told that it can start.
    if (grant.sessionConfig) events.send(JSON.stringify({ type: 'session.update', session: grant.sessionConfig }));
    listeners.onReady();
  };
  events.onmessage = ({ data }) => {
    const event = parseEvent(data);
    if (event) listeners.onEvent(event);
  };
  peer.onconnectionstatechange = () => {
    // `disconnected` is left out because WebRTC can recover from it without help.
    if (peer.connectionState === 'failed' || peer.connectionState === 'closed') listeners.onLost();
  };

  async function connect(): Promise<void> {
    const offer = await peer.createOffer();
    await peer.setLocalDescription(offer);
    // Addresses are not sent afterwards, so the posted offer must already contain them.
    // `localDescription` includes the gathered ones, whereas `offer.sdp` was made before gathering
    // began.
    await gathered(peer);
    const response = await fetch(grant.sdpEndpoint, {
      method: 'POST',
      headers: { Authorization: `Bearer ${grant.token}`, 'Content-Type': 'application/sdp' },
      body: peer.localDescription?.sdp ?? offer.sdp ?? '',
    });
    if (!response.ok) throw new Error(`realtime SDP exchange failed: ${response.status}`);
    await peer.setRemoteDescription({ type: 'answer', sdp: await response.text() });
  }

  // The setup is already running when this returns, so the caller can close the connection while
  // it is still being made.
  return { connected: connect(), close: () => peer.close() };
}
