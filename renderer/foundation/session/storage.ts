export const storage = {
  Save(key: string, value: string | boolean): void {
    localStorage.setItem(key, String(value));
  },
  Get: (key: string): string | null => localStorage.getItem(key),
  Del(key: string): void {
    localStorage.removeItem(key);
  },
};
