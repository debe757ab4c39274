/*
 * Checks what the main page reports and turns it into changes of the shared menu state, whose
 * listeners redraw the menus. A language change takes another path: the texts aren't part of that
 * state, so both menus are rebuilt directly.
 */
import { z } from 'zod';
import { RECENT_CHATS } from '../../common/recentChats';
import { supportedLanguages } from '../../common/Translator';
import { clearLoginData } from '../calls/setLoginCookie';
import { hostLog } from '../hostLog';
import { hostTranslator, loadHostTexts } from '../hostTranslator';
import { onPageMessage } from '../ipc/pageMessages';
import { setSignedInUser } from '../signedInUserKey';
import { closeTwofaWindow } from '../sso/openTwofaWindow';
import { rebuildApplicationMenu } from './applicationMenu';
import { messageMenuRequest, showMessageContextMenu } from './showMessageContextMenu';
import { refreshTrayMenu } from './trayMenu';
import { changeMenuState, setTrayLoggedIn } from './trayMenuState';

/**
 * Each field falls back on its own, so an invalid `person` doesn't lose `clipsEnabled`. Even an
 * unusable payload still counts as a sign-in.
 */
const signedIn = z
  .object({
    clipsEnabled: z.boolean().optional().catch(undefined),
    person: z.string().min(1).optional().catch(undefined),
  })
  .catch({});
/**
 * Only a literal true counts: "yes", 1 or a missing value gives false.
 */
const isOn = z.literal(true).catch(false as never);
const filled = z.string().trim().min(1);
const recentChat = z.object({ id: z.string().min(1), name: filled });
const dockState = z
  .object({
    newMessage: isOn,
    askAi: isOn,
    newNote: isOn,
    recordMeeting: isOn,
    recentChats: z.array(z.unknown()).catch([]),
  })
  .catch({ newMessage: false, askAi: false, newNote: false, recordMeeting: false, recentChats: [] } as never);
/**
 * An address that isn't http or https becomes null and the meeting stays. A blank title or time
 * drops the whole meeting.
 */
const meeting = z
  .object({
    title: filled,
    when: filled,
    joinUrl: z
      .string()
      .regex(/^https?:\/\//i)
      .nullable()
      .catch(null),
  })
  .nullable()
  .catch(null);

async function changeLanguage(code: string): Promise<void> {
  const known = supportedLanguages.includes(code) ? code : 'en-US';
  if (known === hostTranslator.language) return;
  hostTranslator.changeLanguage(known);
  // The menus translate their labels while they are built, so the texts must be loaded before the
  // rebuild.
  await loadHostTexts(known);
  rebuildApplicationMenu();
  refreshTrayMenu();
}

/**
 * Handles the messages by which the main page updates the menus. Invalid values are replaced by empty ones, so that no
 * outdated menu items remain.
 */
export function installMenuMessageHandlers(): void {
  onPageMessage('show-message-context-menu', z.tuple([messageMenuRequest]), (_event, request) =>
    showMessageContextMenu(request),
  );
  onPageMessage('loggedIn', z.tuple([signedIn]), (_event, { person, ...options }) => {
    // If `clipsEnabled` is missing, the earlier value is kept.
    setTrayLoggedIn(true, options);
    if (person) setSignedInUser(person);
  });
  onPageMessage('loggedOut', z.tuple([]), () => {
    closeTwofaWindow();
    // This also clears the features, the recent chats and the next meeting.
    setTrayLoggedIn(false);
    setSignedInUser(null);
    return clearLoginData(hostLog);
  });
  onPageMessage('app:language', z.tuple([z.string()]), (_event, code) => changeLanguage(code));
  onPageMessage('tray:clips-enabled', z.tuple([z.unknown()]), (_event, on) =>
    changeMenuState({ clipsEnabled: on === true }),
  );
  // Chats are checked one by one, so an invalid one costs only itself. The cut comes last, so that
  // invalid chats don't use up places.
  onPageMessage('dock:menu-state', z.tuple([dockState]), (_event, { recentChats, ...features }) =>
    changeMenuState({
      features,
      recentChats: recentChats.flatMap((chat) => recentChat.safeParse(chat).data ?? []).slice(0, RECENT_CHATS),
    }),
  );
  onPageMessage('tray:next-meeting', z.tuple([meeting]), (_event, nextMeeting) => changeMenuState({ nextMeeting }));
}
