/** The head of the open conversation. */
export function ChatHeaderContainer() {
  return null;
}
