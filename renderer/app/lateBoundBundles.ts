/**
 * Parts of the app that lower layers call by name. Each part registers itself when its module loads, so all of them are
 * loaded here before they are needed.
 */
import '../auth/AuthActions';
import '../auth/AuthService';
import '../chats/lifecycle/ChatsActions';
import '../navigation/navigationActions';
import '../realtime/TarnisRealtimeActions';

/**
 * These modules handle push events. They are loaded at the start, because events may arrive immediately after the
 * sign-in.
 */
import '../channels/joinRealtime';
import '../channels/teamInfo/joinRealtime';
import '../composer/joinRealtime';
import '../conversation/pins/joinRealtime';
import '../conversation/reading/joinRealtime';
import '../home/joinRealtime';
import '../people/joinRealtime';
import '../threads/joinRealtime';
