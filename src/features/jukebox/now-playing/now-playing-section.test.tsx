/*
 * Renders the settings section in a real browser page, with a fake bridge in place of the desktop
 * program. The reader's status goes straight into the shared store, while the list of players and
 * the saved changes come from the bridge's mocked functions. The tests follow a choice through
 * failure and success, a repeated search, and what a user without the right sees.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, press } from '@/common/testing/screen-actions';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { NowPlayingConfig, NowPlayingStatus } from '@main/bridge/types/now-playing.types';
import { NowPlayingSection } from './now-playing-section';
import { nowPlayingStore } from './now-playing-store';

/**
 * The chosen source is absent from the players that the tests list, which is what makes it a
 * closed player. Without a branch here, a session that has none either shows the branch field.
 */
const STATUS: NowPlayingStatus = {
  config: { enabled: true, hidden: false, sourceAppId: 'chrome.exe', branchId: null, autoResolve: true },
  reader: 'reading',
  track: null,
  sourceLabel: 'Chrome · pestañas',
  sourcePlaying: false,
  at: '2026-03-07T18:00:00.000Z',
};
const VLC = { appId: 'vlc', label: 'VLC', playing: true, title: 'Luz', artist: 'Faro' };

// The store belongs to the module and outlives each test, so it is filled before and emptied
// after.
beforeEach(() => {
  nowPlayingStore.getState().setStatus(STATUS);
  return () => nowPlayingStore.getState().olvidar();
});

test('a closed player stays chosen until another is; a change that fails changes nothing', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const updateConfig = vi.fn<(change: Partial<NowPlayingConfig>) => Promise<unknown>>();
  installFakeBridge({ nowPlaying: { updateConfig, listSources: async () => okResult([VLC]) } });
  await renderScreen(<NowPlayingSection />);
  const players = page.getByRole('radio');
  await expectText('No está abierta en este momento.');
  await expectText('Sonando: Luz — Faro');
  await expectText(/^Con las pestañas del navegador/);
  await expect.element(players.first()).toBeChecked();

  updateConfig.mockResolvedValueOnce(errorResult('NOW_PLAYING_ERROR', 'El disco está lleno.'));
  await players.nth(1).click();
  await expectText('El disco está lleno.');
  // The mark follows the saved status, not the click, so a refused change leaves it where it was.
  await expect.element(players.first()).toBeChecked();

  const config = { ...STATUS.config, sourceAppId: 'vlc' };
  // The status in this answer is what moves the choice.
  updateConfig.mockResolvedValueOnce(okResult({ ...STATUS, config, sourceLabel: 'VLC' }));
  await players.nth(1).click();
  await expect.element(page.getByText(/^Con las pestañas/)).not.toBeInTheDocument();
  // The locator has to match exactly one radio here. The closed player was listed only because it
  // was chosen, so it has now left the list.
  await expect.element(players).toBeChecked();
  expect(updateConfig.mock.calls).toEqual([[{ sourceAppId: 'vlc' }], [{ sourceAppId: 'vlc' }]]);
});

test('a failed search for players is told, and can be repeated', async () => {
  const listSources = vi.fn<() => Promise<unknown>>(async () => errorResult('NOW_PLAYING_ERROR', 'No se pudo leer.'));
  installFakeBridge({ nowPlaying: { listSources } });
  await renderScreen(<NowPlayingSection />, {
    session: { currentGymContext: { gymId: 'g1', branchId: null, role: null } },
  });
  await expectText('No se pudo leer.');
  await expectText('Tu sesión no trae sucursal. Sin elegir una, no se le enseña nada a los socios.');
  // Replaces the failing answer for later searches; the button has to start a new one for the
  // player to appear.
  listSources.mockResolvedValue(okResult([VLC]));
  await press(button('Volver a buscar reproductores'));
  await expectText('Sonando: Luz — Faro');
});

test('who may not set up this computer only reads how it is set up', async () => {
  // These grants leave out the right to set up the workstation, so the summary replaces the
  // switches.
  await renderScreen(<NowPlayingSection />, { grants: { jukebox: 'on', 'jukebox.settings': 'on' } });
  await expectText('Encendido · Chrome · pestañas');
  await expect.element(page.getByRole('switch')).not.toBeInTheDocument();
});
