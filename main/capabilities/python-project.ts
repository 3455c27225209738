import { join } from 'node:path'
import { projectFolder } from '../python/project-folder'
import { userDataFolder } from '../user-data'

export const pythonProjectFolder = join(userDataFolder, 'pyMaterial/Project')

const project = projectFolder(pythonProjectFolder)

/** The student's one Python project. Pages name its files by their routes inside it. */
export const pythonProject = () => project
