/** What the maker has written into the stand-in of the meeting kit. The cloud knows the secret and never asks for it. */
export const FACTORY_KIT = {
  serialNumber: 'KVC20-24A7-0183',
  productId: 'KV-C20',
  triadId: 'b7c1f0d2a9e84c55',
  secret: '5e0c9d1b7a3f4e628890c4d2',
}
