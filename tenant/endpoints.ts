import { channels } from './endpoints/channels';
import { deletedRooms } from './endpoints/deletedRooms';
import { desktop } from './endpoints/desktop';
import { discovery } from './endpoints/discovery';
import { files } from './endpoints/files';
import { issueReports } from './endpoints/issueReports';
import { members } from './endpoints/members';
import { messages } from './endpoints/messages';
import { olderAccount } from './endpoints/olderAccount';
import { people } from './endpoints/people';
import { presence } from './endpoints/presence';
import { pushAuthorization } from './endpoints/pushAuthorization';
import { roomGroups } from './endpoints/roomGroups';
import { roomSettings } from './endpoints/roomSettings';
import { rooms } from './endpoints/rooms';
import { savedMessages } from './endpoints/savedMessages';
import { search } from './endpoints/search';
import { signIn } from './endpoints/signIn';
import { singleSignOn } from './endpoints/singleSignOn';
import { threads } from './endpoints/threads';
import type { Route } from './http/route';

/** Every family of endpoints, each a file of its own. */
export const endpoints: Route[] = [
  discovery,
  signIn,
  singleSignOn,
  olderAccount,
  desktop,
  people,
  presence,
  pushAuthorization,
  rooms,
  roomSettings,
  roomGroups,
  deletedRooms,
  members,
  channels,
  messages,
  threads,
  savedMessages,
  files,
  search,
  issueReports,
].flat();
