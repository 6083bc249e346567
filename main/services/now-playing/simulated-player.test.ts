import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createNetworkContext } from '../../../service/testing/network-context';
import { createNowPlayingService } from './create-now-playing-service';

test('a simulated computer has players, which are read as those of a real one', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { network } = await createNetworkContext();
  const shell = { app: { userDataPath: temporaryFolder() }, windows: () => [] };
  const service = createNowPlayingService(shell as never, network.folder);
  await service.start();
  network.player.play({ title: 'Luz', artist: 'Faro' });
  expect(await service.listSources()).toMatchObject([
    { label: 'Spotify', playing: true, title: 'Luz', artist: 'Faro' },
  ]);

  await service.updateConfig({ enabled: true, sourceAppId: 'Spotify.exe' });
  await vi.waitFor(() => expect(service.getStatus()).toMatchObject({ reader: 'reading', sourcePlaying: true }));
  network.player.pause();
  await vi.waitFor(() => expect(service.getStatus().sourcePlaying).toBe(false));
  await service.stop();
  expect(service.getStatus().reader).toBe('off');
});
