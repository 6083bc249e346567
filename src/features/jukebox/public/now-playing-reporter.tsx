/** Reports the song that this computer plays. The signed-in frame mounts it once; only the desktop program has a player. */
import { isDesktopApp } from '@/common/desktop-app';
import { useNowPlayingReporter } from '../now-playing/use-now-playing-reporter';

function Reporter() {
  useNowPlayingReporter();
  return null;
}

export const NowPlayingReporterMount = () => isDesktopApp() && <Reporter />;
