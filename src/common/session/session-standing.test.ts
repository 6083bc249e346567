/*
 * Checks how a session stands at one fixed moment and what the user is told, from the token's
 * claims to the finished Spanish texts. Title and detail are joined with " | " so that one pattern
 * covers both; the pattern for an empty text stands for no notice.
 */
import { expect, test } from 'vitest';
import { estadoDeLaSesion, sessionNoticeTexts } from './session-standing';

const DAY = 24 * 3600;
/** 00:05 in the gym's zone. */
const NOW = Date.parse('2025-03-09T06:05:00Z') / 1000;

const tokenWith = (claims: object) => `x.${btoa(JSON.stringify(claims))}.x`;

test.each([
  ['far from its end', { exp: NOW + DAY, sid_exp: NOW + 4 * DAY }, false, /^$/],
  [
    'near its end',
    { exp: NOW + DAY, sid_exp: NOW + 2 * DAY },
    false,
    /^Tu sesión vence el martes 11 de marzo a las 00:05 \| .*aquí mismo/,
  ],
  [
    'no longer renewed',
    { exp: NOW + DAY, sid_exp: NOW },
    false,
    /ya no se renueva \| .*antes del lunes 10 de marzo a las 00:05\. Desde/,
  ],
  ['over', { exp: NOW, sid_exp: NOW }, false, /^Tu sesión terminó el domingo 9 de marzo a las 00:05 \| /],
  ['of this computer', { exp: NOW }, false, /^$/],
  ['over by the word of the server', { exp: NOW + DAY }, true, /ya no se renueva \| .*antes del lunes 10/],
  ['over, nobody knows since when', {}, true, /^Tu sesión terminó \| /],
])('what is told of a session %s', (_case, claims, serverSaysOver, text) => {
  // The claims count in seconds and estadoDeLaSesion in milliseconds, hence the factor.
  const standing = estadoDeLaSesion(tokenWith(claims), NOW * 1000, serverSaysOver);
  const told = standing.nivel === 'nada' ? [] : Object.values(sessionNoticeTexts(standing, 'America/Mexico_City'));
  expect(told.join(' | ')).toMatch(text);
});
