package app.velno.exitinfo

import android.app.ActivityManager
import android.app.ApplicationExitInfo
import android.content.Context
import android.os.Build
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.IOException
import java.io.InputStream

/** How the system says that earlier processes of the app ended. */
class ExitInfoModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("VelnoExitInfo")

    AsyncFunction("getExitReasons") { limit: Int ->
      exitReasons(limit)
    }
  }

  private fun exitReasons(limit: Int): List<Map<String, Any>> {
    // Older systems keep no such records.
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.R) return emptyList()
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    val activities = context.getSystemService(Context.ACTIVITY_SERVICE) as ActivityManager
    return activities.getHistoricalProcessExitReasons(null, 0, limit).map { exit ->
      buildMap {
        put("reason", exit.reason)
        put("timestamp", exit.timestamp.toDouble())
        put("importance", exit.importance)
        put("status", exit.status)
        exit.description?.let { put("description", it) }
        traceOf(exit)?.let { put("trace", it) }
      }
    }
  }

  private fun traceOf(exit: ApplicationExitInfo): String? {
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.R) return null
    return try {
      exit.traceInputStream?.use(::readTrace)
    } catch (_: IOException) {
      null
    }
  }
}

/** A report holds less of a trace than this, and a trace can be many megabytes. */
private const val MAX_TRACE_BYTES = 64 * 1024

/** The start of a trace, or null for one that is no text: the dump of a native crash is binary. */
internal fun readTrace(stream: InputStream): String? {
  val bytes = ByteArray(MAX_TRACE_BYTES)
  var length = 0
  while (length < bytes.size) {
    val read = stream.read(bytes, length, bytes.size - length)
    if (read < 0) break
    length += read
  }
  val isText = (0 until length).none { bytes[it] in 0..8 || bytes[it] in 14..31 }
  return if (isText && length > 0) String(bytes, 0, length, Charsets.UTF_8) else null
}
