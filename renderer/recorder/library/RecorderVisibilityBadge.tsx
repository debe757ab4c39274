export function RecorderVisibilityBadge(_props: { visibility: string | null | undefined; className?: string }) {
  return null;
}
