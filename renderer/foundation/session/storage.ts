export const storage = {
  Save(key: string, value: unknown): void {
    localStorage.setItem(key, String(value));
  },
  Get: (key: string): string | null => localStorage.getItem(key),
  Del(key: string): void {
    localStorage.removeItem(key);
  },
  /** Each feature forgets its own keys when another person signs in. */
  Clear(): void {},
};
