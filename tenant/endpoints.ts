import { askAi } from './endpoints/askAi';
import { askAiDecisions } from './endpoints/askAiDecisions';
import { askAiLibrary } from './endpoints/askAiLibrary';
import { askAiPosting } from './endpoints/askAiPosting';
import { askAiVoice } from './endpoints/askAiVoice';
import { askAiWriting } from './endpoints/askAiWriting';
import { calendar } from './endpoints/calendar';
import { cards } from './endpoints/cards';
import { channels } from './endpoints/channels';
import { companySite } from './endpoints/companySite';
import { deletedRooms } from './endpoints/deletedRooms';
import { desktop } from './endpoints/desktop';
import { discovery } from './endpoints/discovery';
import { drafts } from './endpoints/drafts';
import { drive } from './endpoints/drive';
import { driveDownloads } from './endpoints/driveDownloads';
import { driveDuplicates } from './endpoints/driveDuplicates';
import { driveSharing } from './endpoints/driveSharing';
import { driveTidy } from './endpoints/driveTidy';
import { driveUploads } from './endpoints/driveUploads';
import { escalations } from './endpoints/escalations';
import { files } from './endpoints/files';
import { gifService } from './endpoints/gifs';
import { issueReports } from './endpoints/issueReports';
import { legacyAccount } from './endpoints/legacyAccount';
import { memberImports } from './endpoints/memberImports';
import { members } from './endpoints/members';
import { messages } from './endpoints/messages';
import { notebooks } from './endpoints/notebooks';
import { notepadSettings } from './endpoints/notepadSettings';
import { noteQuestions } from './endpoints/noteQuestions';
import { noteSharing } from './endpoints/noteSharing';
import { notes } from './endpoints/notes';
import { noteUploads } from './endpoints/noteUploads';
import { noteWriteUps } from './endpoints/noteWriteUps';
import { onShift } from './endpoints/onShift';
import { people } from './endpoints/people';
import { polls } from './endpoints/polls';
import { presence } from './endpoints/presence';
import { profilePhotos } from './endpoints/profilePhotos';
import { pushAuthorization } from './endpoints/pushAuthorization';
import { recorder } from './endpoints/recorder';
import { recorderEngagement } from './endpoints/recorderEngagement';
import { roomGroups } from './endpoints/roomGroups';
import { roomPhotos } from './endpoints/roomPhotos';
import { roomSettings } from './endpoints/roomSettings';
import { rooms } from './endpoints/rooms';
import { savedMessages } from './endpoints/savedMessages';
import { scheduledMessages } from './endpoints/scheduledMessages';
import { search } from './endpoints/search';
import { secondStep } from './endpoints/secondStep';
import { signIn } from './endpoints/signIn';
import { singleSignOn } from './endpoints/singleSignOn';
import { speech } from './endpoints/speech';
import { tasks } from './endpoints/tasks';
import { threads } from './endpoints/threads';
import { today } from './endpoints/today';
import { voiceNotes } from './endpoints/voiceNotes';
import { webhooks } from './endpoints/webhooks';
import type { Route } from './http/route';

/**
 * All endpoints of the mock server. New files in `endpoints/` must be added here, and keep their state with
 * `perCompany`.
 */
export const endpoints: Route[] = [
  discovery,
  companySite,
  signIn,
  singleSignOn,
  secondStep,
  legacyAccount,
  desktop,
  people,
  profilePhotos,
  presence,
  pushAuthorization,
  rooms,
  roomSettings,
  roomPhotos,
  roomGroups,
  deletedRooms,
  members,
  onShift,
  memberImports,
  channels,
  webhooks,
  messages,
  escalations,
  threads,
  savedMessages,
  drafts,
  polls,
  cards,
  scheduledMessages,
  voiceNotes,
  files,
  gifService,
  search,
  recorder,
  recorderEngagement,
  notes,
  noteWriteUps,
  noteUploads,
  noteSharing,
  noteQuestions,
  notebooks,
  notepadSettings,
  speech,
  askAi,
  askAiDecisions,
  askAiLibrary,
  askAiPosting,
  askAiVoice,
  askAiWriting,
  calendar,
  today,
  tasks,
  drive,
  driveSharing,
  driveUploads,
  driveDownloads,
  driveTidy,
  driveDuplicates,
  issueReports,
].flat();
