/*
 * Picks a file's icon by its MIME type from an ordered table of patterns.
 */
import { File, FileArchive, FileText, Music, Video } from 'lucide-react'
import type { Icon } from '../../base/components/icons'

/** The first pattern that fits a file's type decides. */
const SIGNS: [RegExp, Icon][] = [
  [/^video\//, Video],
  [/^audio\//, Music],
  [/^text\/|^application\/(json|xml|pdf)$/, FileText],
  [/zip|compressed|archive|tar|rar|7z/, FileArchive],
]

export function FileTypeIcon({ mimeType }: { mimeType: string }) {
  // `application/zip` passes the first three rows and ends at the archive; `image/png` or an empty
  // type fits no row and gets the plain file.
  const [, Sign] = SIGNS.find(([pattern]) => pattern.test(mimeType)) ?? [undefined, File]
  return <Sign className="icon" />
}
