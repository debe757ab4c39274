/*
 * Collects in one answer what the main window needs at its start: the user, the company, the apps,
 * their settings, the theme and the push settings. The flags in `seed.apps` steer most of it,
 * because they decide which apps the rail shows as open and which settings are built at all. The
 * theme can also be loaded alone, and both routes use the same function, so they agree.
 */
import { askAiSettings } from '../askAi/askAiSettings';
import { chatConfig, pushConfig } from '../chat/chatConfig';
import type { Company } from '../company/Company';
import { personPayload } from '../company/personPayload';
import { driveConfig } from '../drive/driveConfig';
import { route } from '../http/route';
import { notepadConfig, preferencesOf as notepadPreferencesOf } from '../notepad/notepadConfig';
import { recorderConfig } from '../recorder/recorderConfig';

const themePayload = (company: Company) => ({
  theme: { tokens: company.seed.theme, branding: { logo_url: null, favicon_url: null }, custom_css: null },
  business_id: company.seed.id,
});

/** Endpoints for the data that the main window loads after sign-in, and for the company's theme. */
export const desktop = [
  route('GET /api/v1/desktop/bootstrap', {}, ({ company, me }) => {
    const { seed } = company;
    // The order of the keys in the seed is the order of the rail, and the first open app becomes
    // the landing app. With `chat` closed and `ask_ai` and `drive` open, `landing` is `ask_ai`,
    // whose slug is `ask-ai`. If no app is open, `landing` is null.
    const apps = Object.entries(seed.apps);
    return {
      bootstrap_version: 1,
      generated_at: new Date(company.now()).toISOString(),
      user: { ...personPayload(company, me), admin: me.admin, time_zone: me.timeZone },
      business: {
        id: seed.id,
        name: seed.name,
        subdomain: seed.subdomain,
        logo_url: null,
        apps_marketplace_path: '/admin/app_marketplace',
      },
      rail: {
        landing: apps.find(([, isOpen]) => isOpen)?.[0] ?? null,
        apps: apps.map(([key, isOpen]) => ({
          key,
          slug: key.replaceAll('_', '-'),
          enabled: isOpen,
          accessible: isOpen,
          denial_reason: isOpen ? null : 'not_enabled',
        })),
      },
      apps: {
        chat: seed.apps.chat ? chatConfig(company) : null,
        ask_ai: seed.apps.ask_ai ? askAiSettings(company, me) : null,
        ai_notepad: seed.apps.ai_notepad
          ? { config: notepadConfig(), preferences: notepadPreferencesOf(company, me) }
          : null,
        recorder: seed.apps.recorder ? recorderConfig(company, me) : null,
        drive: seed.apps.drive ? driveConfig() : null,
      },
      branding: themePayload(company),
      realtime: { pusher: pushConfig(company) },
    };
  }),

  route('GET /api/v1/branding/theme', {}, ({ company }) => themePayload(company)),
];
