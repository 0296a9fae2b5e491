import type { ComponentType } from 'react'
import { CommandLineBlock } from './CommandLineBlock'
import { DoctorBlock } from './DoctorBlock'
import { GatewayTokenBlock } from './GatewayTokenBlock'
import { ProxyBlock } from './ProxyBlock'
import { TelemetryBlock } from './TelemetryBlock'
import { UpdateCacheBlock } from './UpdateCacheBlock'
import { WsDiagnosticBlock } from './WsDiagnosticBlock'

/** The tools of the developer section, from the top. Each has a file in this folder and draws a `DeveloperBlock`. */
export const DEVELOPER_BLOCKS: readonly ComponentType[] = [
  ProxyBlock,
  GatewayTokenBlock,
  CommandLineBlock,
  DoctorBlock,
  WsDiagnosticBlock,
  TelemetryBlock,
  UpdateCacheBlock,
]
