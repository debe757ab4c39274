/** Translation keys for the menu item about app updates, keyed by what a click on it does. */
export const updateMenuLabels = {
  check: 'check_for_updates',
  restart: 'update_restart_to_update',
  about: 'update_menu_about_app',
} as const;
