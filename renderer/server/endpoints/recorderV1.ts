/*
 * Gives the request paths of the recorder API and the name of its push channel. The fixed strings
 * concern the recorder as a whole. The functions start from one recording and add an action or a
 * list that belongs to it.
 */
import type { Id } from './pathParts';

export const recorderV1 = {
  config: '/api/v1/recorder/config',
  recordings: '/api/v1/recorder/recordings',
  preferences: '/api/v1/recorder/preferences',
  pusherAuth: '/api/v1/recorder/pusher/auth',
  recording: (recording: Id) => `/api/v1/recorder/recordings/${recording}`,
  restore: (recording: Id) => `/api/v1/recorder/recordings/${recording}/restore`,
  status: (recording: Id) => `/api/v1/recorder/recordings/${recording}/status`,
  mediaInit: (recording: Id) => `/api/v1/recorder/recordings/${recording}/media/init`,
  mediaComplete: (recording: Id) => `/api/v1/recorder/recordings/${recording}/media/complete`,
  thumbnail: (recording: Id) => `/api/v1/recorder/recordings/${recording}/thumbnail`,
  annotations: (recording: Id) => `/api/v1/recorder/recordings/${recording}/annotations`,
  shareLinks: (recording: Id) => `/api/v1/recorder/recordings/${recording}/share_links`,
  // A link is addressed through its recording, so the order of the two IDs matters: 7 and 3 give
  // `/api/v1/recorder/recordings/7/share_links/3`. `comment` and `share` work the same way.
  shareLink: (recording: Id, link: Id) => `/api/v1/recorder/recordings/${recording}/share_links/${link}`,
  sendToChat: (recording: Id) => `/api/v1/recorder/recordings/${recording}/send_to_chat`,
  watch: (recording: Id) => `/api/v1/recorder/recordings/${recording}/watch`,
  viewers: (recording: Id) => `/api/v1/recorder/recordings/${recording}/viewers`,
  transcript: (recording: Id) => `/api/v1/recorder/recordings/${recording}/transcript`,
  captions: (recording: Id) => `/api/v1/recorder/recordings/${recording}/captions`,
  comments: (recording: Id) => `/api/v1/recorder/recordings/${recording}/comments`,
  comment: (recording: Id, comment: Id) => `/api/v1/recorder/recordings/${recording}/comments/${comment}`,
  shares: (recording: Id) => `/api/v1/recorder/recordings/${recording}/shares`,
  share: (recording: Id, share: Id) => `/api/v1/recorder/recordings/${recording}/shares/${share}`,

  /** Names of push channels. */
  channels: {
    // In Pusher, the prefix `private-` makes a channel private: the client must get a subscription
    // authorised first. The name contains both IDs, so the same user has a separate channel in
    // each business.
    inbox: (user: Id, business: Id) => `private-user-recorder-${user}-business-${business}`,
  },
} as const;
