/** Reports the song that this computer plays. The signed-in frame mounts it once; only the desktop program has a player. */
import { Suspense } from 'react';
import { isDesktopApp } from '@/common/desktop-app';
import { lazyPage } from '@/common/routing/feature-route';

/** Fetched apart from the start script, which every start waits for. */
const Reporter = lazyPage(() => import('../now-playing/use-now-playing-reporter'), 'NowPlayingReporterRun');

export const NowPlayingReporterMount = () => <Suspense>{isDesktopApp() && <Reporter />}</Suspense>;
