/**
 * Other code calls these parts of the app through `lateBound` instead of importing them. Each part registers itself
 * when its module loads, so the modules must be loaded here.
 */
import '../auth/AuthActions';
import '../auth/AuthService';
import '../chats/lifecycle/ChatsActions';
import '../navigation/navigationActions';
import '../realtime/TarnisRealtimeActions';

/**
 * These modules handle push events. They are loaded at the start, because events can arrive immediately after the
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
