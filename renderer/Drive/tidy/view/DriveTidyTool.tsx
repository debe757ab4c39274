/* Not built yet: draws nothing. */
export function DriveTidyTool(_props: { onPreview: (fileId: string, name: string) => void }) {
  return null;
}
