import { lastUserKey } from '../signedInUserKey';

/**
 * Data that the page needs to open the right message after a click on a toast. The host keeps it, because the program
 * that shows toasts doesn't always return all of it.
 */
interface RecentToast {
  teamId: unknown;
  createdAt: unknown;
  openServerMessageId: unknown;
}

export interface ToastMessage {
  ID?: unknown;
  ISGROUP?: unknown;
  CONVERSATIONID?: unknown;
  CREATEDAT?: unknown;
  OPENSERVERMESSAGEID?: unknown;
}

const ENTRIES_KEPT = 200;

const recentToasts = new Map<string, RecentToast & { person: string | null }>();
/** Chats for which a reminder was shown. Marking the reminder as read must not mark the chat as read. */
const reminderToastKeys = new Set<string>();

function dropOldest(collection: Map<string, unknown> | Set<string>): void {
  const [oldest] = collection.keys();
  if (collection.size >= ENTRIES_KEPT && oldest !== undefined) collection.delete(oldest);
}

function toastKey(id: unknown, isGroup: unknown): string {
  return `${id ?? ''}|${String(isGroup).toUpperCase() === 'TRUE'}`;
}

export function rememberToast(text: string): void {
  let toast: ToastMessage | null;
  try {
    toast = JSON.parse(text);
  } catch {
    return;
  }
  if (toast?.ID == null || (toast.CONVERSATIONID == null && toast.CREATEDAT == null)) return;
  const key = toastKey(toast.ID, toast.ISGROUP);
  if (toast.OPENSERVERMESSAGEID && !toast.CREATEDAT && !reminderToastKeys.has(key)) {
    dropOldest(reminderToastKeys);
    reminderToastKeys.add(key);
  }
  recentToasts.delete(key);
  dropOldest(recentToasts);
  recentToasts.set(key, {
    teamId: toast.CONVERSATIONID ?? null,
    createdAt: toast.CREATEDAT ?? null,
    openServerMessageId: toast.OPENSERVERMESSAGEID ?? null,
    person: lastUserKey(),
  });
}

export function lookupRecentToast(id: unknown, isGroup: unknown): RecentToast {
  return recentToasts.get(toastKey(id, isGroup)) ?? { teamId: null, createdAt: null, openServerMessageId: null };
}

/**
 * True when the toast was shown to an earlier user. Toasts stay on the screen after a sign-out, and must not act in the
 * name of the next user.
 */
export function isForPreviousUser({ ID, ISGROUP }: ToastMessage): boolean {
  const toast = recentToasts.get(toastKey(ID, ISGROUP));
  return toast !== undefined && toast.person !== lastUserKey();
}

export function isReminderMarkAsRead(message: ToastMessage): boolean {
  return !message.CREATEDAT && reminderToastKeys.has(toastKey(message.ID, message.ISGROUP));
}
