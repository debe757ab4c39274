/** What the account's entry for updates is called, by what it does. */
export const updateMenuLabels = {
  check: 'check_for_updates',
  restart: 'update_restart_to_update',
  about: 'update_menu_about_app',
} as const;
