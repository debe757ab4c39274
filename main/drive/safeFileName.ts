export function safeFileName(name: string): string {
  return name;
}
