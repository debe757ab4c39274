/*
 * Runs `redactSecrets` on whole strings, so each row shows the combined result of all its rules,
 * applied in order.
 */
import { expect, test } from 'vitest';
import { redactSecrets } from './redactSecrets';

/**
 * Twenty characters, with each punctuation mark that the bearer rule accepts.
 */
const token = 'abcdefghij.KLM_~+/-0';
const webToken = 'eyJhbGciOiJI.eyJzdWIiOiIx.c2lnbg';

// Lengths sit at the limits: 15 characters after `Bearer` stay, as does a five-character password.
// `access_token` matches only the field rule, which doesn't stop at `&`, so `12&p=2` counts as one
// six-character value.
test.each([
  [`Authorization: bearer \n${token}== next`, 'Authorization: bearer \n[REDACTED] next'],
  ['Bearer abcdefghijklmno', 'Bearer abcdefghijklmno'],
  [`got ${webToken}, twice ${webToken}`, 'got [REDACTED-JWT], twice [REDACTED-JWT]'],
  ['/a?x=1&_TOKEN=s1&y=2 /b?api_key=k"', '/a?x=1&_TOKEN=[REDACTED]&y=2 /b?api_key=[REDACTED]"'],
  ['/m?token=s1&return_to=/', '/m?token=[REDACTED]&return_to=/'],
  ['/f?request_token=s1&_morel_session_id=s2', '/f?request_token=[REDACTED]&_morel_session_id=[REDACTED]'],
  ['/l?login_token=s1 /w?webview_token=s2', '/l?login_token=[REDACTED] /w?webview_token=[REDACTED]'],
  [
    '{"password" : "secret", "SessionId":"123456","name":"Jo"}',
    '{"password" : "[REDACTED]", "SessionId":"[REDACTED]","name":"Jo"}',
  ],
  ['password=12345', 'password=12345'],
  ['/a?access_token=123456&page=2 end', '/a?access_token=[REDACTED] end'],
  ['/a?access_token=12&p=2', '/a?access_token=[REDACTED]'],
])('redacting %j leaves %j', (text, expected) => expect(redactSecrets(text)).toBe(expected));
