/* Not built yet: draws nothing. */
export function DriveChatPicker() {
  return null;
}
