import { folderBehaves } from './folders/behaviour.ts';
import { MemoryFolder } from './folders/memory.ts';

folderBehaves(new MemoryFolder());
