/** What the window asks of the `inventory` namespace and what comes back, channel by channel. */
import type { ImageMimeType } from '@/common/rules/net/image-files';

export interface DownloadedImage {
  bytes: Uint8Array<ArrayBuffer>;
  /** By the bytes, whatever the site declares. */
  mimeType: ImageMimeType;
}

export interface InventoryRequests {
  /** Public sites only. The message of a failure is for the user. */
  'inventory:product-image:download': (link: string) => DownloadedImage;
}
