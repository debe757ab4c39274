/** The ways to other views of the chats. */
export function ChatViewPillsContainer() {
  return null;
}
