import type { ComponentType } from 'react'
import { CommandLineBlock } from './CommandLineBlock'
import { DoctorBlock } from './DoctorBlock'
import { GatewayTokenBlock } from './GatewayTokenBlock'
import { ProxyBlock } from './ProxyBlock'
import { TelemetryBlock } from './TelemetryBlock'
import { UpdateCacheBlock } from './UpdateCacheBlock'
import { WsDiagnosticBlock } from './WsDiagnosticBlock'

/** What the developer section shows, from the top: a file beside this one for each, drawn as a `DeveloperBlock`. */
export const DEVELOPER_BLOCKS: readonly ComponentType[] = [
  ProxyBlock,
  GatewayTokenBlock,
  CommandLineBlock,
  DoctorBlock,
  WsDiagnosticBlock,
  TelemetryBlock,
  UpdateCacheBlock,
]
