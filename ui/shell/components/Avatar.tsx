import standardPicture from '../pictures/avatar.svg'
import { classes } from './classes'

/** A person's picture, 32, 56 or 80 px wide; without an address the standard one. */
export function Avatar({ src, alt = '', size = 32 }: { src?: string; alt?: string; size?: 32 | 56 | 80 }) {
  return (
    <span className={classes('avatar', size !== 32 && `avatar-${size}`)}>
      <img src={src || standardPicture} alt={alt} draggable={false} />
    </span>
  )
}
