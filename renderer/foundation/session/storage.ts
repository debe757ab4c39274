export const storage = {
  Save(key: string, value: unknown): void {
    localStorage.setItem(key, String(value));
  },
  Get: (key: string): string | null => localStorage.getItem(key),
  Del(key: string): void {
    localStorage.removeItem(key);
  },
  /** Does nothing, because `deleteUserData` deletes the user's keys at the sign-out. */
  Clear(): void {},
};
