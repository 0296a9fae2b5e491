/*
 * Translates between file extensions and media types with a single table, read in both directions.
 * A name is looked up by its extension directly, while a media type is searched for in table
 * order, so the order of the entries decides which extension comes back: "image/jpeg" gives
 * ".jpg", not ".jpeg".
 */
import { extname } from 'node:path'

/** Media types by file extension. The usual extension of a type stands before its others. */
const EXT_MIME_MAP: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.bmp': 'image/bmp',
  '.ico': 'image/x-icon',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.mov': 'video/quicktime',
  '.avi': 'video/x-msvideo',
  '.mkv': 'video/x-matroska',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.flac': 'audio/flac',
  '.pdf': 'application/pdf',
  '.zip': 'application/zip',
  '.gz': 'application/gzip',
  '.tar': 'application/x-tar',
  '.7z': 'application/x-7z-compressed',
  '.rar': 'application/vnd.rar',
  '.json': 'application/json',
  '.xml': 'application/xml',
  '.csv': 'text/csv',
  '.txt': 'text/plain',
  '.md': 'text/markdown',
  '.html': 'text/html',
  '.css': 'text/css',
  '.js': 'text/javascript',
  '.ts': 'text/typescript',
  '.py': 'text/x-python',
  '.doc': 'application/msword',
  '.docx': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  '.xls': 'application/vnd.ms-excel',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  '.ppt': 'application/vnd.ms-powerpoint',
  '.pptx': 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
}

/**
 * Only the last extension counts, in any case: "a.tar.gz" gives "application/gzip" and "PHOTO.JPG"
 * gives "image/jpeg". Names without an extension, such as "README" or ".png" alone, fall back to
 * "application/octet-stream", like unknown extensions.
 */
export const getMimeType = (fileName: string): string =>
  EXT_MIME_MAP[extname(fileName).toLowerCase()] ?? 'application/octet-stream'

/** The usual extension, dot included; empty for an unknown type. */
export const mimeToExt = (mimeType: string): string =>
  Object.entries(EXT_MIME_MAP).find(([, type]) => type === mimeType)?.[0] ?? ''
