/**
 * The bundles that lower layers reach by name. Each registers itself when its module loads, so they are loaded here,
 * before anything can ask for them.
 */
import '../auth/AuthActions';
import '../auth/AuthService';
import '../chats/lifecycle/ChatsActions';
import '../navigation/navigationActions';
import '../realtime/TarnisRealtimeActions';

/** What features do about events, which may come as soon as the person is signed in. */
import '../channels/joinRealtime';
import '../channels/teamInfo/joinRealtime';
import '../composer/joinRealtime';
import '../conversation/pins/joinRealtime';
import '../conversation/reading/joinRealtime';
import '../home/joinRealtime';
import '../people/joinRealtime';
import '../threads/joinRealtime';
