/* Not built yet: draws nothing. */
export function DriveDuplicatesTool(_props: { onPreview: (fileId: string, name: string) => void }) {
  return null;
}
