export function TodaySkeleton(_props: { rows?: number }) {
  return null;
}
